#include "cs/base/cs_module.h"

PB_MODULE(cs, "Configuration and Status", "6.0", "pb rfc tr", "marovex db jvm ldap misc usr");
