// Module unix: sockets that never block.
#pragma once
#include "unix/unix_error.h"
#include "unix/unix_file.h"
#include "unix/unix_module.h"
#include "unix/unix_watch.h"
