// What the files of this module share.
#pragma once
#include <string_view>
#include "mime/mime_content_type.h"

namespace mime {
struct Line {
    std::string_view text;
    std::string_view end;  // LF, CR LF, or empty at the end of the input
};

Line takeLine(std::string_view& rest);  // removes the first line from rest
bool isBlank(char c);
std::string_view trim(std::string_view text);
std::string toLower(std::string_view ascii);

New<MimeContentType> parseContentType(std::string_view text);                      // null if it is malformed
std::string_view boundaryOf(MimeContentType* contentType);                         // empty when there is none
void setBoundary(Ref<MimeContentType>* contentType, const std::string& boundary);  // which must need no quotes
}  // namespace mime
