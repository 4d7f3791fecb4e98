// Module rfc: bytes as text, and the preparation of text that is to be compared.
#pragma once
#include "rfc/rfc_base.h"
#include "rfc/rfc_base_options.h"
#include "rfc/rfc_module.h"
#include "rfc/rfc_stringprep.h"
