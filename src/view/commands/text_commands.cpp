/*
 * Passes text commands on to the view's text editor or the text tool, and shows a message when
 * there was no selected text to edit.
 */
#include "view/commands/text_commands.h"

#include "texts/editing.h"
#include "view/score_view.h"
#include "view/text/score_view_text.h"
#include "view/tools/text_tool.h"
#include "view/tools/tool_use.h"

void EditSelectedText(ScoreView& view) {
    if (!view.GetTextEditor().EditSelection()) view.ShowTextMessage(Texts::SelectText);
}

void CreateText(ScoreView& view, const StyleId& style) {
    UseTool<TextTool>(view, view.GetScore(), style);
}
