/*
 * Reads once, in the constructor, which break and which distances a place in the file asks for.
 */
#include "exchange/musicxml/nodes/print_node.h"

#include "exchange/musicxml/nodes/xml_node.h"

PrintNode::PrintNode(const XMLNode& element) : staffDistances_(ReadStaffDistances(element)) {
    const String system = element.GetAttribute(u"new-system").Trimmed();
    const String page = element.GetAttribute(u"new-page").Trimmed();
    // A "no" outweighs a "yes" of the other attribute, and a page outweighs a system.
    if (system == u"no" || page == u"no")
        break_ = Break::None;
    else if (page == u"yes")
        break_ = Break::Page;
    else if (system == u"yes")
        break_ = Break::System;
    if (const XMLNode* const layout = element.Find(u"system-layout"))
        systemLayout_ = SystemLayout(*layout);
}
