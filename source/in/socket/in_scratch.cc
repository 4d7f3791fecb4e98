#include "in/socket/in_scratch.h"

namespace in {
static thread_local std::unique_ptr<uint8_t[]> areaOfThread;

Scratch::Scratch() : area(std::move(areaOfThread)) {
    if (!area) area = std::make_unique_for_overwrite<uint8_t[]>(size);
}

Scratch::~Scratch() { areaOfThread = std::move(area); }
}  // namespace in
