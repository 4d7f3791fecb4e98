// Judges a stored configuration before anything of it is applied. Module cs must be loaded.
#pragma once
#include <string>
#include <vector>

struct PbStore;

struct Findings {
    struct Mistake {
        int64_t line;  // -1 when it is unknown
        std::string text;
    };

    std::vector<Mistake> mistakes;   // what would be dropped without a word
    std::vector<std::string> notes;  // what is taken, and yet does nothing
};

// The configuration must be in the present form, after all updates. The other one runs now, or ran last: none of its
// objects may vanish because the name of a sort was mistyped.
Findings judge(PbStore* config, PbStore* optionalFormer);
