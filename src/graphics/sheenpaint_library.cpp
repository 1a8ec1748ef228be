/*
 * Loads the drawing library at run time and looks up its functions by name, so the program also
 * starts where it is not installed. Get builds the single instance on its first call, and that
 * instance keeps the library started until the process ends. Callers get the whole table of
 * functions or null, so they need not test single entries.
 */
#include "graphics/sheenpaint_library.h"

#include "platform/base.h"

SheenpaintLibrary::SheenpaintLibrary() : module_(LoadLibraryA("Sheenpaint.dll")) {
    // isComplete_ stays true on this path, which is why Get tests module_ as well.
    if (!module_) return;
    // The type comes from the field, so each address is cast to the signature declared for it. One
    // missing export turns isComplete_ false for good.
    const auto find = [this]<class Function>(Function& function, const char* name) {
        function = reinterpret_cast<Function>(GetProcAddress(module_, name));
        isComplete_ = isComplete_ && function;
    };
    find(calls_.Startup, "StartupGDIPlus");
    find(calls_.Shutdown, "ShutdownGDIPlus");
    find(calls_.Create, "CreateSheenpaint");
    find(calls_.Destroy, "DestroySheenpaint");
    find(calls_.SetPen, "Sheenpaint_SetPen");
    find(calls_.SetBrush, "Sheenpaint_SetBrush");
    find(calls_.SetTextColour, "Sheenpaint_SetTextColour");
    find(calls_.SetFont, "Sheenpaint_SetFont");
    find(calls_.SetLineSmoothingOptions, "Sheenpaint_SetLineSmoothingOptions");
    find(calls_.SetClip, "Sheenpaint_SetClippingRegionInPixels");
    find(calls_.BeginPath, "Sheenpaint_BeginPath");
    find(calls_.EndPath, "Sheenpaint_EndPath");
    find(calls_.CloseFigure, "Sheenpaint_CloseFigure");
    find(calls_.MoveTo, "Sheenpaint_MoveTo");
    find(calls_.MoveToReal, "Sheenpaint_MoveTo_Real");
    find(calls_.LineTo, "Sheenpaint_LineTo");
    find(calls_.LineToReal, "Sheenpaint_LineTo_Real");
    find(calls_.PolyBezierTo, "Sheenpaint_PolyBezierTo");
    find(calls_.PolyBezierToReal, "Sheenpaint_PolyBezierTo_Real");
    find(calls_.StrokePath, "Sheenpaint_StrokePath");
    find(calls_.FillPath, "Sheenpaint_FillPath");
    find(calls_.StrokeAndFillPath, "Sheenpaint_StrokeAndFillPath");
    find(calls_.Bezier, "Sheenpaint_Bezier");
    find(calls_.BezierReal, "Sheenpaint_Bezier_Real");
    find(calls_.BezierFilled, "Sheenpaint_BezierFilled");
    find(calls_.FillPolygon, "Sheenpaint_FillPolygon");
    find(calls_.CircleFill, "Sheenpaint_CircleFill");
    find(calls_.CircleFillReal, "Sheenpaint_CircleFillReal");
    find(calls_.CircleOutline, "Sheenpaint_CircleOutline");
    find(calls_.DrawString, "Sheenpaint_DrawString");
    find(calls_.MeasureString, "Sheenpaint_MeasureString");
    // Runs even if another export is missing; the token is handed back at shutdown.
    if (calls_.Startup) token_ = calls_.Startup();
}

SheenpaintLibrary::~SheenpaintLibrary() {
    // Has to come before FreeLibrary, as the function lives in the module.
    if (calls_.Shutdown) calls_.Shutdown(token_);
    if (module_) FreeLibrary(module_);
}

const SheenpaintCalls* SheenpaintLibrary::Get() {
    static const SheenpaintLibrary library;
    return library.module_ && library.isComplete_ ? &library.calls_ : nullptr;
}
