// What the files of this module share.
#pragma once
#include <string_view>
#include "mime/mime_content_type.h"

namespace mime {
struct Line {
    std::string_view text, end;
};

Line takeLine(std::string_view& rest);  // ended by LF or CR LF, or by the end of the text
bool isBlank(char c);
std::string_view trim(std::string_view text);
std::string toLower(std::string_view ascii);

New<MimeContentType> parseContentType(std::string_view text);                  // null for what is none
std::string_view boundaryOf(MimeContentType* contentType);                     // empty when there is none
void setBoundary(MimeContentType** contentType, const std::string& boundary);  // a token
}  // namespace mime
