#include "engine/template.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/layers.h"

namespace engine {

void LoadBatch::Finish() {
  for (size_t i = 0; i < later.size(); ++i) {  // a step may load more
    auto step = std::move(later[i]);
    WithPlace(step.place, step.resolve);
  }
}

void TemplateLoader::Enter(AuthoredValue value, std::vector<std::string_view> known) {
  if (!value.IsRecord()) throw ContentError("expected a record");
  _levels.push_back({&value.Source(), std::move(known)});
}

void TemplateLoader::Leave() {
  auto level = std::move(_levels.back());
  _levels.pop_back();
  AuthoredValue value(*level.source);
  for (size_t i = 0; i < value.Size(); ++i)
    if (std::find(level.known.begin(), level.known.end(), value.KeyAt(i)) == level.known.end())
      throw ContentError(fmt::format("there is no field '{}'", value.KeyAt(i)));
}

std::optional<AuthoredValue> TemplateLoader::Take(const char* name) {
  _levels.back().known.push_back(name);
  return AuthoredValue(*_levels.back().source).Find(name);
}

void TemplateLoader::ReadObject(AuthoredValue value, AuthoredObject& object,
                                std::vector<std::string_view> known) {
  Enter(value, std::move(known));
  object.Load(*this);
  Leave();
}

std::unique_ptr<AuthoredObject> TemplateLoader::ReadTyped(AuthoredValue value) {
  auto type = value.Find("type");
  if (!type) throw ContentError("expected a record with a \"type\"");
  auto object = AuthoredType::Named(type->Text()).Create();
  ReadObject(value, *object, {"type"});
  return object;
}

AssetPart TemplateLoader::Resolve(const std::string& text, const Places* places, bool isAsset) {
  std::string_view path = text;
  if (isAsset && !path.starts_with('@')) return {&Assets::Current().LoadObject(path), 1, text};

  int index = 1;
  if (auto mark = path.rfind('#'); mark != path.npos) {
    index = std::atoi(text.c_str() + mark + 1);
    path = path.substr(0, mark);
  }
  if (path.starts_with('@')) {
    path.remove_prefix(1);
    auto slash = path.find('/');
    auto& asset = Assets::Current().LoadObject(path.substr(0, slash));
    if (slash == path.npos) return {&asset, index, text};
    auto* root = dynamic_cast<SceneObject*>(&asset);
    auto* object = root ? root->ChildAt(path.substr(slash + 1)) : nullptr;
    if (!object) throw ContentError(fmt::format("'{}' leads nowhere", text));
    return {object, index, text};
  }
  static const Places none;
  if (!places) places = &none;
  auto place = places->find(path);
  if (place == places->end()) {
    const char* hint =
        Assets::Exists() && Assets::Current().Has(path) ? ": the way to another template begins with @" : "";
    throw ContentError(fmt::format("'{}' leads nowhere{}", text, hint));
  }
  if (!place->second) throw ContentError(fmt::format("several objects are called '{}'", text));
  return {place->second, index, text};
}

void AssetPart::WrongKind(const std::type_info& wanted) const {
  throw ContentError(fmt::format("'{}' is no {}, nor has it one", text, ReadableName(wanted)));
}

void UnknownName(const std::string& name, const std::vector<std::string_view>& names) {
  std::string known;
  for (auto name : names)
    if (!name.empty()) known += (known.empty() ? "" : ", ") + std::string(name);
  throw ContentError(fmt::format("'{}' is none of {}", name, known));
}

void ReadAuthored(AuthoredValue value, Vec2& field, TemplateLoader&) {
  if (value.IsNumber()) {
    field.x = field.y = static_cast<float>(value.Number());
  } else {
    if (!value.IsList() || value.Size() != 2) throw ContentError("expected [x, y]");
    field = {static_cast<float>(value.At(0).Number()), static_cast<float>(value.At(1).Number())};
  }
}

void ReadAuthored(AuthoredValue value, OperationArgument& field, TemplateLoader&) {
  if (value.IsNull()) {
    field.Value = {};
  } else if (value.IsText()) {
    field.Value = value.Text();
  } else if (value.Source().is_number_integer()) {
    field.Value =
        static_cast<int>(value.Integer(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
  } else {
    field.Value = static_cast<float>(value.Number());
  }
}

void ReadAuthored(AuthoredValue value, Color& field, TemplateLoader&) {
  const std::string& text = value.Text();
  if ((text.size() != 7 && text.size() != 9) || text[0] != '#' ||
      text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
    throw ContentError(fmt::format("'{}' is no color like #ffcc00 or #ffcc0080", text));
  auto part = [&](size_t i) {
    return i + 2 > text.size() ? 1.0f : static_cast<float>(std::stoi(text.substr(i, 2), nullptr, 16)) / 255;
  };
  field = {part(1), part(3), part(5), part(7)};
}

// Builds objects from what content says of them:
//
//   "Thornback": {
//     "template": "Grub",                         all that this one has;
//     "with": [                                   what is different:
//       {"type": "Body", "Damping": 3},             fields of its component,
//       {"at": "shadow", "type": "SpriteRenderer", "Color": "#c9d8b0"},
//       {"at": "shadow", "active": false}],         the same below it, and an object's own values;
//     "components": [{"type": "NavAgent"}],       what is new
//     "children": [{"name": "quills", "position": [0, 0.5]}]}
//
// A field that refers to an asset, or loads a template once it is needed, has its key: "Grub". One that
// refers to an object or a component has the way there: "." or "left/icon" in the same template,
// "@Grub/shadow" in another. "left/icon#2" is the second component of the wanted type.
class TemplateBuilder {
 public:
  explicit TemplateBuilder(LoadBatch& batch) : _batch(batch) {}

  // A root has paths of its own: references below it can't leave it.
  void BuildRoot(SceneObject& object, Json node, const std::string& place, int depth = 0) {
    if (depth > 32) throw ContentError("the template contains itself");
    auto places = std::make_shared<TemplateLoader::Places>();
    TemplateLoader loader(_batch, place, places);
    Build(object, Expand(std::move(node)), loader, depth);
    places->emplace(".", &object);
    NotePlaces(object, "", *places);
  }

 private:
  LoadBatch& _batch;

  // Puts what a node says beside "template" into a copy of that template's own text.
  static Json Expand(Json node, int depth = 0) {
    auto base = node.find("template");
    if (base == node.end()) return node;
    if (depth > 32) throw ContentError("the template is made of itself");
    std::string key = base->get<std::string>();
    Json expanded = Expand(Assets::Current().SourceOf(key), depth + 1);
    if (!expanded.contains("name")) expanded["name"] = key;
    for (auto& [name, value] : node.items()) {
      if (name == "template") continue;
      if (name == "with") {
        for (auto& change : value) Change(expanded, change);
      } else if (name == "components" || name == "children") {
        for (auto& added : value) expanded[name].push_back(added);
      } else {
        expanded[name] = value;
      }
    }
    return expanded;
  }

  // What lies in a child that is made from a template itself becomes that child's own "with".
  static void Change(Json& node, const Json& change) {
    Json* target = &node;
    std::string at = change.value("at", "."), type = change.value("type", ""), left = at == "." ? "" : at;
    while (!left.empty()) {
      size_t end = std::min(left.find('/'), left.size());
      Json* next = EntryOf(*target, "children", "name", left.substr(0, end));
      if (!next && target->contains("template")) return PassOn(*target, change, left);
      if (!next) throw ContentError(fmt::format("with: '{}' leads nowhere", at));
      target = next;
      left.erase(0, end + 1);
    }
    Json* changed =
        type.empty() ? target : EntryOf(*target, "components", "type", type);  // or the object's own values
    if (!changed && target->contains("template")) return PassOn(*target, change, ".");
    if (!changed)
      throw ContentError(fmt::format("with: there is no {} at '{}': \"components\" adds one", type, at));
    for (auto& [name, value] : change.items())
      if (name != "at") (*changed)[name] = value;
  }

  static Json* EntryOf(Json& node, const char* list, const char* key, const std::string& value) {
    if (auto entries = node.find(list); entries != node.end())
      for (auto& entry : *entries)
        if (entry.value(key, "") == value) return &entry;
    return nullptr;
  }
  static void PassOn(Json& child, Json change, const std::string& at) {
    change["at"] = at;
    child["with"].push_back(std::move(change));
  }

  void Build(SceneObject& object, const Json& source, TemplateLoader& loader, int depth) {
    static const char* const Keys[] = {"name",     "tag",    "layer",    "position",   "scale",
                                       "rotation", "active", "survives", "components", "children"};
    AuthoredValue node(source);
    if (!node.IsRecord()) throw ContentError("expected an object, which is a record");
    for (size_t i = 0; i < node.Size(); ++i)
      if (std::find(std::begin(Keys), std::end(Keys), node.KeyAt(i)) == std::end(Keys))
        throw ContentError(fmt::format("an object has no '{}'", node.KeyAt(i)));

    auto read = [&](const char* key, auto& field) {
      if (auto value = node.Find(key)) loader.Inside(key, [&] { ReadAuthored(*value, field, loader); });
    };
    read("name", object.Name);
    read("tag", object.Tag);
    std::string layer;
    read("layer", layer);
    if (!layer.empty()) object._layer = LayerTable::Current().Named(layer);
    read("position", object._position);
    read("rotation", object._rotation);
    read("scale", object._scale);
    read("active", object._isActiveSelf);
    read("survives", object._survives);

    if (auto components = node.Find("components"))  // a list: an object may carry several of one type
      for (size_t i = 0; i < components->Size(); ++i) BuildComponent(object, components->At(i), loader);
    if (auto children = node.Find("children"))
      for (size_t i = 0; i < children->Size(); ++i) {
        const Json& child = children->At(i).Source();
        auto& built = object.AddChild();
        std::string name = child.value("name", child.value("template", std::to_string(i + 1)));
        loader.Inside(name, [&] {
          if (child.contains("template"))
            BuildRoot(built, child, loader.Place(), depth + 1);
          else
            Build(built, child, loader, depth);
        });
      }
  }

  static void BuildComponent(SceneObject& object, AuthoredValue fields, TemplateLoader& loader) {
    auto type = fields.Find("type");
    if (!type) throw ContentError("a component needs a \"type\"");
    loader.Inside(type->Text(), [&] {
      auto& component = object.AddComponent(AuthoredType::Named(type->Text()));
      loader.ReadObject(fields, component, {"type", "enabled"});
      if (auto isEnabled = fields.Find("enabled")) component.SetEnabled(isEnabled->Bool());
    });
  }

  static void NotePlaces(SceneObject& object, const std::string& path, TemplateLoader::Places& places) {
    for (auto& child : object.Children()) {
      std::string childPath = path + child->Name;
      if (auto [place, isFirst] = places.emplace(childPath, child.get()); !isFirst) place->second = nullptr;
      NotePlaces(*child, childPath + "/", places);
    }
  }
};

void BuildTemplate(SceneObject& root, const Json& source, LoadBatch& batch, const std::string& place) {
  TemplateBuilder(batch).BuildRoot(root, source, place);
}

std::unique_ptr<SceneObject> SceneObject::LoadTemplate(const Json& authored) {
  auto root = std::make_unique<SceneObject>();
  LoadBatch batch;
  BuildTemplate(*root, authored, batch, authored.value("name", ""));
  batch.Finish();
  return root;
}

std::unique_ptr<SceneObject> SceneObject::Copy() const { return TemplateCopier().CopyTree(*this); }

std::unique_ptr<SceneObject> TemplateCopier::CopyTree(const SceneObject& original) {
  auto copy = CopyObjects(original);
  for (auto [from, to] : std::exchange(_pairs, {})) to->CopyFrom(*from, *this);
  return copy;
}

std::unique_ptr<SceneObject> TemplateCopier::CopyObjects(const SceneObject& original) {
  auto copy = std::make_unique<SceneObject>();
  Note(original, copy.get());
  copy->Name = original.Name;
  copy->Tag = original.Tag;
  copy->_layer = original._layer;
  copy->_position = original._position;
  copy->_rotation = original._rotation;
  copy->_scale = original._scale;
  copy->_isActiveSelf = original._isActiveSelf;
  copy->_survives = original._survives;
  copy->_components.reserve(original._components.size());
  for (auto& component : original._components) {
    auto& made = copy->AddComponent(component->Type());
    made.SetEnabled(component->IsEnabled());
    Note(*component, &made);
    _pairs.push_back({component.get(), &made});
  }
  copy->_children.reserve(original._children.size());
  for (auto& child : original._children) copy->Attach(CopyObjects(*child));
  return copy;
}

std::unique_ptr<AuthoredObject> TemplateCopier::Clone(const AuthoredObject& original) {
  auto copy = original.Type().Create();
  copy->CopyFrom(original, *this);
  return copy;
}

}  // namespace engine
