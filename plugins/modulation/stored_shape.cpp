#include "plugins/modulation/stored_shape.h"

#include "core/xml/xml_item.h"
#include "values/store_context.h"

void ZStoreShape(const ZStoreContext& context, ZSignalGenerator& shape, const ZString& name) {
    ZXMLItem& settings = context.GetItem();
    if (context.IsSaving()) return shape.Store(*settings.GetOrAddSubItem(name));
    if (ZXMLItem* item = settings.FindSubItem(name)) return shape.Load(*item);
    shape.envelopeDepth = 0;
    context.Within(0, ZLastShape).LoadValue(name, shape.shape);
    shape.UpdateTable();
}
