#include "cry/vault/cry_vault_item.h"
#include "pb/base/value/pb_enum.h"

PB_DEFINE_ENUM(cry, VaultItemType, type, CRY_VAULT_ITEM_TYPE_OK( type ), PB_NAME(CRY_VAULT_ITEM_TYPE_IDENTITY));

struct CryVaultItem : pb::Object<CryVaultItem, cry___sort_CRY_VAULT_ITEM> {
    Ref<PbIdentifier> identifier;
    int64_t type = CRY_VAULT_ITEM_TYPE_IDENTITY;
    Ref<CryX509Identity> identity;

    CryVaultItem(PbIdentifier* identifier, CryX509Identity* identity) : identifier(identifier), identity(identity) {}
};

PB_DEFINE_TYPE(CryVaultItem, cryVaultItem, cry, CRY_VAULT_ITEM);

New<CryVaultItem> cryVaultItemCreateIdentity(PbIdentifier* identifier, CryX509Identity* identity) {
    PB_CHECK( identifier );
    PB_CHECK( identity );
    return pb::make<CryVaultItem>(identifier, identity);
}

New<PbStore> cryVaultItemStore(CryVaultItem* item, int includePrivateKey) {
    PB_CHECK( item );
    Ref<PbStore> store = pbStoreCreate();
    pb::put(&store, "identifier", item->identifier, pbIdentifierString);
    pb::put(&store, "type", item->type, cryVaultItemTypeToString);
    pb::put(&store, "identity", Ref(cryX509IdentityStore(item->identity, includePrivateKey)));
    return store;
}

New<CryVaultItem> cryVaultItemTryRestore(PbStore* store) {
    PB_CHECK( store );
    Ref<PbIdentifier> identifier;
    int64_t type = -1;
    Ref<CryX509Identity> identity;
    pb::restore(store, "identifier", identifier, pbIdentifierTryCreateFromString);
    pb::restore(store, "type", type, cryVaultItemTypeFromString);
    pb::restore(store, "identity", identity, cryX509IdentityRestore);
    if (!identifier || type != CRY_VAULT_ITEM_TYPE_IDENTITY || !identity) return nullptr;
    return cryVaultItemCreateIdentity(identifier, identity);
}

PB_GET(cryVaultItem, item, Identifier, identifier);
PB_GET(cryVaultItem, item, Type, type);
PB_GET(cryVaultItem, item, Identity, identity);

int cryVaultItemIsIdentity(CryVaultItem* item) { return cryVaultItemType(item) == CRY_VAULT_ITEM_TYPE_IDENTITY; }
