#include <gtest/gtest.h>
#include <cmath>
#include <limits>
#include "pb/pb.h"

static std::string format(const char* fmt, ...) {
    va_list args;
    va_start(args, fmt);
    std::string text = pb::text(Ref(pb___FormatArgList(Ref(pb::string(fmt)), &args)));
    va_end(args);
    return text;
}

TEST(Format, Integers) {
    struct {
        const char* format;
        int64_t value;
        const char* text;
    } cases[] = {
        {"%i", 42, "42"},         {"%5i", 42, "   42"},
        {"%-5i|", 42, "42   |"},  {"%05i", -42, "-0042"},
        {"%-05i|", 42, "42   |"}, {"%+i", 42, "+42"},
        {"% i", 42, " 42"},       {"%_+i", -42, "42"},
        {"%X", 255, "ff"},        {"%^X", 255, "FF"},
        {"%#X", 255, "0xff"},     {"%^#X", 255, "0XFF"},
        {"%##X", 255, "16:ff"},   {"%###X", 255, "ff"},
        {"%!10X", 255, "255"},    {"%!2i", 5, "101"},
        {"%#!2i", 5, "0b101"},    {"%#i", 10, "10"},
        {"%'#i", 10, "0d10"},     {"%'##i", 10, "10:10"},
        {"%#!36i", 35, "36:z"},   {"%#08X", -255, "-0x000ff"},
        {"%.255A", 7, "007"},     {"%A", 7, "0000000000000000007"},
        {"%-5.9A", 7, "00007"},   {"%i", INT64_MIN, "-9223372036854775808"},
    };
    for (auto& c : cases) EXPECT_EQ(format(c.format, c.value), c.text) << c.format;
}
