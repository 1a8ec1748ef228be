#include "view/visible_page.h"

#include "view/painting/page_picture.h"

VisiblePage::VisiblePage(int pageIndex, int32_t pageX) : index(pageIndex), x(pageX) {}
VisiblePage::~VisiblePage() = default;

void VisiblePage::Forget() {
    picture.reset();
    regions.Clear(); // what they point at may be gone
}
