#include "gui/controls/widgets/caption_button.h"

#include "gui/controls/markup/attributes.h"

bool ZCaptionButton::SaveState(ZXMLItem& item) const {
    if (switchable) item.SetIntAttribute(id, state.Get());
    return switchable;
}

void ZCaptionButton::LoadState(const ZXMLItem& item) {
    if (switchable) state.Set(ZFindAttribute<bool>(item, id).value_or(state.Get()));
}
