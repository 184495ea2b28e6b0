#include "game/app/env.h"

#include <map>
#include <sstream>

#include "engine/log.h"
#include "engine/template.h"

namespace game {

REGISTER_TYPE(DeactivateOutsideOfDev);

const BuildType BuildType::Prod(BuildTypeBaseEnum::Prod, "PROD", "production");
const BuildType BuildType::OpenBeta(BuildTypeBaseEnum::OpenBeta, "OPEN_BETA", "production");
const BuildType BuildType::Dev(BuildTypeBaseEnum::Dev, "DEV", "production");
const std::array<const BuildType*, 3> BuildType::All{&Prod, &OpenBeta, &Dev};

const BuildType* BuildType::GetBuildTypeFromInternalName(std::string_view name) {
  for (const BuildType* type : All)
    if (type->InternalName == name) return type;
  return nullptr;
}

namespace {

// Lines like KEY=value. What stands behind the sign belongs to the value, and # begins a remark.
class EnvFile : public engine::Asset {
 public:
  explicit EnvFile(const std::string& text) {
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
      if (line.ends_with('\r')) line.pop_back();
      size_t sign = line.find('=');
      if (!line.starts_with('#') && sign != line.npos) Values[line.substr(0, sign)] = line.substr(sign + 1);
    }
  }
  std::map<std::string, std::string, std::less<>> Values;
};

constexpr std::string_view EnvKey = "game.env";

const engine::Assets::Extension envFiles(".env", [](engine::Assets& assets, const std::string& file,
                                                    const std::string& text) {
  assets.Add(std::string(EnvKey), file, [text] { return std::make_unique<EnvFile>(text); });
});

}  // namespace

std::optional<std::string> EnvUtils::Get(std::string_view key) {
  if (!engine::Assets::Exists() || !engine::Assets::Current().Has(EnvKey)) return {};
  const auto& values = engine::Assets::Current().Load<EnvFile>(EnvKey)->Values;
  auto found = values.find(key);
  return found == values.end() ? std::nullopt : std::optional(found->second);
}

std::string EnvUtils::GetCurrentBuildType() {
  return Get("BUILD_TYPE").value_or(BuildType::Prod.InternalName);
}

bool EnvUtils::IsInEditor() { return Get("IN_EDITOR") == "1"; }

bool EnvUtils::IsProdOrOpenBetaAndNotInEditor() {
  std::string type = GetCurrentBuildType();
  return (type == BuildType::Prod.InternalName || type == BuildType::OpenBeta.InternalName) && !IsInEditor();
}

void EnvUtils::DebugLogIfDevEnv(const std::string& text) {
  if (GetCurrentBuildType() == BuildType::Dev.InternalName) engine::Log::Info(text);
}

void DeactivateOutsideOfDev::OnCreated() {
  Owner().SetActive(EnvUtils::GetCurrentBuildType() == BuildType::Dev.InternalName);
}

}  // namespace game
