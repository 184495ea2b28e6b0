#pragma once

#include "engine/component.h"
#include "game/core/terms/school.h"

namespace game {

// Shows the sprite beside it in the colours of a school, in place of those that it was drawn with.
class SchoolColors : public engine::Component {
 public:
  AUTHORED(engine::Component, _school, _secondSchool, _isLit)
  void OnCreated() override;
  void FindMistakes(const engine::FunctionRef<const std::string&>& tell) const override;

 private:
  School _school = School::None;
  School _secondSchool = School::None;  // of what bosses do with two
  bool _isLit = false;                  // else it glows
};

}  // namespace game
