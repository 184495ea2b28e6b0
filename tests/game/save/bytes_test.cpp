#include "game/save/bytes.h"

#include <gtest/gtest.h>

#include "tests/game/save/hex.h"

namespace game {
namespace {

struct Inner {
  int32_t Amount = 0;
  SAVED(Amount)
};
struct Outer {
  std::vector<Inner> Items;
  std::optional<Inner> Extra;
  SAVED(Items, Extra)
};

TEST(Bytes, ValuesHaveTheirKnownForm) {
  EXPECT_EQ(HexOf(std::string("4.3.0")), "05342e332e30");
  EXPECT_EQ(HexOf(true), "01");
  EXPECT_EQ(HexOf(1.5f), "0000c03f");
  EXPECT_EQ(HexOf(engine::DateTime(2)), "0200000000000000");
  EXPECT_EQ(HexOf(engine::Duration{-1}), "ffffffffffffffff");
  EXPECT_EQ(HexOf(std::optional<Inner>()), "00");
  EXPECT_EQ(HexOf(Outer{{{1}, {2}}, Inner{3}}), "0200000001000000020000000103000000");
  EXPECT_EQ(HexOf(engine::OrderedMap<int32_t, std::string>{{7, "a"}, {3, ""}}),
            "020000000700000001610300000000");
}

TEST(Bytes, TextsCarryTheirLengthInGroupsOfSevenBits) {
  struct {
    size_t length;
    std::string prefix;
  } cases[] = {{0, "00"}, {127, "7f"}, {128, "8001"}, {200, "c801"}, {16383, "ff7f"}, {16384, "808001"}};
  for (auto& [length, prefix] : cases) {
    std::string text(length, 'x');
    EXPECT_EQ(HexOf(text).substr(0, prefix.size()), prefix);
    EXPECT_EQ(FromHex<std::string>(HexOf(text)), text);
  }
}

TEST(Bytes, OddFormsAreUnderstood) {
  EXPECT_TRUE(FromHex<bool>("02"));
  EXPECT_TRUE(FromHex<std::vector<int32_t>>("ffffffff").empty());
  EXPECT_EQ(FromHex<engine::DateTime>("ffffffffffffffff"), engine::DateTime());

  // A key that comes twice keeps its first place and takes the last value.
  auto map = FromHex<engine::OrderedMap<int32_t, int32_t>>(
      "030000000100000005000000020000000600000001000000070000"
      "00");
  EXPECT_EQ(map, (engine::OrderedMap<int32_t, int32_t>{{1, 7}, {2, 6}}));
}

TEST(Bytes, WhatIsNoTextIsDamagedButNeverWritten) {
  for (const char* good : {"Näme", "Ёж", "€", "🐉"}) {
    EXPECT_EQ(FromHex<std::string>(HexOf(std::string(good))), good);
    EXPECT_EQ(FromHex<std::string>(HexOf(std::string("a") + std::string(good).substr(1))).front(), 'a');
  }
  // A lone byte, one that is cut off, one that is longer than needed, half a pair, beyond the last letter.
  for (const char* damaged : {"0180", "02c361", "01c3", "02c0af", "03eda080", "04f4908080"})
    EXPECT_THROW(FromHex<std::string>(damaged), ReadError) << damaged;
}

TEST(Bytes, DamagedBytesNameThePlaceAndAllocateNothing) {
  EXPECT_THROW(FromHex<std::string>("ffffffff7f"), ReadError);
  EXPECT_THROW(FromHex<std::string>("ffffffffffff01"), ReadError);
  EXPECT_THROW(FromHex<std::string>("0561"), ReadError);
  EXPECT_THROW(FromHex<std::vector<std::string>>("ffffff7f00"), ReadError);
  try {
    FromHex<Outer>("020000000100000002");
    FAIL();
  } catch (const ReadError& error) {
    EXPECT_EQ(error.Place(), "Items[1].Amount (byte 8)");
    EXPECT_STREQ(error.what(), "4 bytes are expected, 1 are left");
  }
}

}  // namespace
}  // namespace game
