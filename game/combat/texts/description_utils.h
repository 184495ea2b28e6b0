#pragma once

#include <string>
#include <vector>

#include "game/core/texts/describable.h"

namespace game {

class StatusCore;
enum class TextColorsType;

// Fills in the texts that describe things. They are written with tokens in braces and short colour tags, and
// come out as the rich text of the interface: "<color=#RRGGBBAA>...</color>" and "<sprite index=4>".
//
//   <y>, <r>, <b>                   gold, red and blue, until </y>, </r>, </b>
//   {name}                          what the described object's tokens say
//   {_physicalDamage}, {_magicDamage}, {_attributeDefense}, {_attributeCritChance}, {_critDamage}
//                                   a word with its icon
//   {_attributeIceDamage} ...       the plain name of an attribute
//   {status_0}                      the first of the statuses that it speaks of
//   {duration}                      of a status, in seconds
//   {2piecesEffectValue}, {4piecesEffectValue}   of a set of gear
//   {character_Hesper} ...          how a person is called
//   {ticket} ...                    a picture, for notifications
namespace DescriptionUtils {

// The main step. A token's value may hold a token that comes after it.
std::string InsertTokens(std::string text, const std::vector<DescriptionToken>& tokens,
                         const ICombatEffectsApplierContext* context = nullptr);

std::string InsertAttributeNamesTokens(std::string text);
std::string InsertStatuses(std::string text, const std::vector<engine::Ref<StatusCore>>& statuses,
                           bool withFullNames);
std::string InsertStatusDuration(std::string text, float seconds, bool isScalable);
// The values of the set's own status, green for the one that the equipped pieces give.
std::string InsertGearSetEffects(std::string text, const std::vector<DescriptionToken>& tokens,
                                 const StatusCore& setEffect, int equippedPieces);
std::string InsertEmojis(std::string text);

std::string FormatColors(std::string text);
std::string FormatDialog(std::string text);
std::string UseRarityColor(const std::string& text, RarityBaseEnum rarity);
std::string UseTextColor(const std::string& text, TextColorsType role);

}  // namespace DescriptionUtils
}  // namespace game
