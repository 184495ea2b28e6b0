#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

#include "engine/component.h"
#include "game/core/tables/class_valued_enum.h"

namespace game {

enum class BuildTypeBaseEnum { Prod = 0, OpenBeta = 1, Dev = 2 };

// For whom a build is made. It decides what reaches the live services, and which aids developers have.
class BuildType : public ClassValuedEnum<BuildType, BuildTypeBaseEnum> {
 public:
  static const BuildType Prod, OpenBeta, Dev;
  static const std::array<const BuildType*, 3> All;

  const std::string InternalName, HalcyonName;  // the latter is the environment of the cloud services

  static const BuildType* GetBuildTypeFromInternalName(std::string_view name);  // null for an unknown one

 private:
  BuildType(BuildTypeBaseEnum value, std::string internalName, std::string halcyonName)
      : ClassValuedEnum(value), InternalName(std::move(internalName)), HalcyonName(std::move(halcyonName)) {}
};

// What the build carries in the file game.env of its content. Some of it is secret: no value is ever logged.
namespace EnvUtils {
std::optional<std::string> Get(std::string_view key);  // nothing when the file lacks it

std::string GetCurrentBuildType();  // as it is written; callers compare it with the InternalName of a type
bool IsInEditor();                  // the content is being worked on: nothing may reach a live service
bool IsProdOrOpenBetaAndNotInEditor();
void DebugLogIfDevEnv(const std::string& text);
}  // namespace EnvUtils

// Its object is there for developers only.
class DeactivateOutsideOfDev : public engine::Component {
 public:
  AUTHORED(engine::Component)
  void OnCreated() override;
};

}  // namespace game
