#include "core/text/translate.h"

ZString ZTranslate(const ZString& text, const ZString&) {
    return text;
}
