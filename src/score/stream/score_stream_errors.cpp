/*
 * Gives failures of saving and loading a score their messages for the user, one from a text
 * resource and one spelled out in place.
 */
#include "score/stream/score_stream_errors.h"

#include "core/resources/res_id.h"
#include "texts/document.h"

ScoreOutException::ScoreOutException() : Exception(ResId(Texts::CannotWriteScore)) {}

ScoreInVersionTooNewException::ScoreInVersionTooNewException()
    : ScoreInException(
          u"This score was created with a newer version of Vellomar. You need to update "
          u"Vellomar to open it (a free update may be available from our web site).") {}
