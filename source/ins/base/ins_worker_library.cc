// No lock of ours is taken inside the mutex.
#include "ins/base/ins_worker_library.h"
#include <openssl/evp.h>
#include <openssl/provider.h>
#include <openssl/rand.h>
#include <string_view>
#include <vector>
#include "pb/sys/pb_small_mutex.h"

static constinit pb::SmallMutex mutex;

// By worker; kept for later starts of the module, too.
static std::vector<OSSL_LIB_CTX*>* libraries PB_GUARDED_BY(mutex);

static bool hasOnlyDefaultProvider() {
    auto isDefault = [](OSSL_PROVIDER* provider, void*) -> int {
        return OSSL_PROVIDER_get0_name(provider) == std::string_view("default");
    };
    return OSSL_PROVIDER_do_all(nullptr, isDefault, nullptr) && !EVP_default_properties_is_fips_enabled(nullptr);
}

// The kind of its random number generator. Null stands for the program's own library context.
static std::string_view generatorOf(OSSL_LIB_CTX* optionalLibrary) {
    EVP_RAND_CTX* generator = RAND_get0_primary(optionalLibrary);
    return generator ? EVP_RAND_get0_name(EVP_RAND_CTX_get0_rand(generator)) : "";
}

OSSL_LIB_CTX* ins::libraryOf(int64_t worker) {
    if (!hasOnlyDefaultProvider()) return nullptr;

    std::lock_guard lock(mutex);
    if (!libraries) libraries = new std::vector<OSSL_LIB_CTX*>;
    if (worker >= std::ssize(*libraries)) libraries->resize(size_t(worker) + 1);
    OSSL_LIB_CTX*& library = (*libraries)[size_t(worker)];
    if (!library) library = OSSL_LIB_CTX_new();
    return generatorOf(library) == generatorOf(nullptr) ? library : nullptr;
}
