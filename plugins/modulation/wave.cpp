#include "plugins/modulation/wave.h"

#include "core/xml_item.h"
#include "values/store_context.h"

void ZLoadShape(ZSignalGenerator& shape, ZXMLItem& settings, const ZString& name) {
    if (ZXMLItem* item = settings.FindSubItem(name)) return shape.Load(*item);
    shape.envelopeDepth = 0;
    ZStoreContext::Loading(settings).LoadValue(name, shape.shape);
    shape.UpdateTable();
}
