// Makes any text fit to stand in an address, as a part of its path or as an argument: all but letters, digits
// and "-._~" becomes "%XX". Whole queries: see backend/UriQueryBuilder.h.
#pragma once

#include <string>
#include <string_view>

namespace UriUtil {
std::string Encode(std::string_view data, bool isFormData = false);  // a space is "%20", in form data "+"
}
