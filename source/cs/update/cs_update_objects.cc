#include "cs/update/cs_update_objects.h"
#include "cs/update/cs_update_object.h"
#include "pb/base/text/pb_string.h"
#include "pb/base/value/pb_dict.h"

struct CsUpdateObjects : pb::Object<CsUpdateObjects, cs___sort_CS_UPDATE_OBJECTS> {
    Ref<PbDict> dict;  // from names to objects
};

PB_DEFINE_TYPE(CsUpdateObjects, csUpdateObjects, cs, CS_UPDATE_OBJECTS);

New<CsUpdateObjects> cs___UpdateObjectsCreate(PbDict* dict) {
    PB_CHECK( dict );
    Ref<CsUpdateObjects> uos = pb::make<CsUpdateObjects>();
    uos->dict = dict;
    return uos;
}

int64_t csUpdateObjectsLength(CsUpdateObjects* uos) {
    PB_CHECK( uos );
    return pbDictLength(uos->dict);
}

New<PbString> csUpdateObjectsNameAt(CsUpdateObjects* uos, int64_t idx) {
    PB_CHECK( uos );
    return pb::from<PbString>(pbDictKeyAt(uos->dict, idx));
}

New<CsUpdateObject> csUpdateObjectsObjectAt(CsUpdateObjects* uos, int64_t idx) {
    PB_CHECK( uos );
    return pb::from<CsUpdateObject>(pbDictValueAt(uos->dict, idx));
}
