#include "engine/Particles.h"

#include "engine/Engine.h"
#include "engine/Random.h"
#include "engine/drawing/Painter.h"

static const Register<ParticleSystem> type;

void ParticleSystem::Bind(Fields& f) {
  Graphic::Bind(f);
  f("sprite", sprite)("sprites", sprites)("playOnEnable", playOnEnable)("loop", loop)("duration", duration);
  f("burst", burst)("rate", rate)("life", life)("speed", speed)("startSize", startSize);
  f("startAngle", startAngle)("aimed", aimed);
  f("spin", spin)("shape", shape)("radius", radius)("direction", direction)("spread", spread)("gravity",
                                                                                              gravity);
  f("drag", drag)("endSize", endSize)("endColor", endColor)("follow", follow)("startColor", startColor)(
      "colors", colors)("idle", idle);
  f("Play", &ParticleSystem::Play)("Stop", &ParticleSystem::Stop);
}

// Steps the systems that have something to do.
class ParticleEngine {
 public:
  static ParticleEngine& Get() { return Engine::Get().Part<ParticleEngine>(); }

  void Add(ParticleSystem& s) {
    if (std::find(busy.begin(), busy.end(), Ref(s)) == busy.end()) busy.emplace_back(s);
  }
  void Run() {
    auto& clock = Engine::Get().clock;
    for (std::size_t i = 0; i < busy.size(); i++) {
      ParticleSystem* s = busy[i].Get();
      if (s && (!s->idle || clock.idleDelta > 0)) s->Step(s->idle ? clock.idleDelta : clock.delta);
    }
    // One that has ended may have others below it that have not: it waits for them.
    for (std::size_t i = 0; i < busy.size(); i++) {
      ParticleSystem* s = busy[i].Get();
      if (!s || s->told || s->Busy() || s->Playing()) continue;
      s->told = true;
      s->onStopped();
    }
    std::erase_if(busy, [](auto& s) { return !s || s->told; });
  }

 private:
  std::vector<Ref<ParticleSystem>> busy;
};

static const EnginePart part([](Engine& engine) {
  engine.On(Engine::Phase::PARTICLES, "particles", [] { ParticleEngine::Get().Run(); });
});

void ParticleSystem::OnEnable() {
  if (playOnEnable) PlayAlone();
}

void ParticleSystem::OnDisable() {
  particles.clear();
  emitting = false;
  told = true;
}

void ParticleSystem::Play() {
  for (auto& s : Owner()->GetAllInChildren<ParticleSystem>())
    if (s->ActiveAndEnabled()) s->PlayAlone();
}

void ParticleSystem::Stop() {
  for (auto& s : Owner()->GetAllInChildren<ParticleSystem>()) s->emitting = false;
}

bool ParticleSystem::Playing() const {
  for (auto& s : Owner()->GetAllInChildren<ParticleSystem>())
    if (s->Busy()) return true;
  return false;
}

void ParticleSystem::SetStartColor(Color c) {
  for (auto& s : Owner()->GetAllInChildren<ParticleSystem>(true)) s->startColor = c;
}

void ParticleSystem::PlayAlone() {
  particles.clear();
  age = owed = 0;
  emitting = true;
  told = false;
  fresh = true;
  ParticleEngine::Get().Add(*this);
}

namespace {
constexpr int MostParticles = 2000;  // of a system; what a content file asks beyond them is left out
}

void ParticleSystem::Emit(int count) {
  count = std::min(count, MostParticles - int(particles.size()));
  Random& random = Chance();
  auto draw = [&](Vec2 range) { return random.Range(range.x, range.y); };
  Affine plane = follow ? Affine() : Owner()->ToWorld();
  float scale = std::hypot(plane.yx, plane.yy), turned = AngleOf({plane.xx, plane.xy});
  for (int i = 0; i < count; i++) {
    Vec2 from, way;
    float angle = random.Range(0.0f, 360.0f);
    if (shape == Emission::CONE) angle = AngleOf(direction) + random.Range(-spread, spread);
    way = {Cos(angle), Sin(angle)};
    if (shape == Emission::CIRCLE)
      from = way * (radius * std::sqrt(random.Range(0.0f, 1.0f)));
    else if (shape == Emission::BOX)
      from = Owner()->LocalArea().min +
             Owner()->ActualSize() * Vec2(random.Range(0.0f, 1.0f), random.Range(0.0f, 1.0f));
    else
      from = Vec2(-way.y, way.x) * random.Range(-radius, radius);
    Vec2 velocity = way * draw(speed);
    Particle p{plane(from),
               plane(velocity) - plane.shift,
               0,
               std::max(draw(life), 0.01f),
               draw(startSize) * scale,
               draw(startAngle) + turned + (aimed ? angle : 0),
               draw(spin),
               0,
               0};
    if (!sprites.empty()) p.sprite = std::uint16_t(random.Range(0, int(sprites.size()) - 1));
    if (!colors.empty()) p.color = std::uint16_t(random.Range(0, int(colors.size()) - 1));
    particles.push_back(p);
  }
}

void ParticleSystem::Step(float seconds) {
  if (std::exchange(fresh, false)) return Emit(burst);
  float kept = std::pow(1 - Clamp01(drag), seconds);
  for (auto& p : particles) {
    p.age += seconds;
    p.velocity = p.velocity * kept + Vec2(0, -gravity * seconds);
    p.position += p.velocity * seconds;
    p.angle += p.spin * seconds;
  }
  std::erase_if(particles, [](auto& p) { return p.age >= p.life; });
  if (!emitting) return;
  owed += rate * std::min(seconds, std::max(duration - age, 0.0f));
  age += seconds;
  int count = int(std::clamp(owed, 0.0f, float(MostParticles)));
  owed = std::fmod(owed, 1.0f);
  Emit(count);
  if (age < duration) return;
  if (!loop) {
    emitting = false;
  } else if (duration > 0) {
    age = std::fmod(age, duration);
    Emit(burst);
  }
}

void ParticleSystem::Draw(Painter& painter) {
  if (particles.empty()) return;
  Affine plane = follow ? painter.plane : painter.world;
  Area covered{particles[0].position, particles[0].position};
  for (auto& p : particles) {
    covered.min = {std::min(covered.min.x, p.position.x - p.size),
                   std::min(covered.min.y, p.position.y - p.size)};
    covered.max = {std::max(covered.max.x, p.position.x + p.size),
                   std::max(covered.max.y, p.position.y + p.size)};
  }
  painter.plane = plane;
  const Sprite* last = nullptr;
  std::optional<Area> uv;
  Color tint = color * startColor;
  for (auto& p : particles) {
    const SpriteRef& s =
        sprites.empty() ? sprite : sprites[std::min(std::size_t(p.sprite), sprites.size() - 1)];
    if (!s) continue;
    if (s.get() != last) uv = painter.Use(s.get(), covered);
    if (!uv) return;
    last = s.get();
    float t = p.age / p.life, size = p.size * Lerp(1.0f, endSize, t);
    Vec2 half = s->size * (size / 2 / std::max({s->size.x, s->size.y, 0.001f}));
    Color own = colors.empty() ? tint : tint * colors[std::min(std::size_t(p.color), colors.size() - 1)];
    auto ink = painter.Mix(own * Lerp(Color(), endColor, t * t), additive);
    painter.Quad(plane * Affine::From(p.position, p.angle, {1, 1}), {-half, half}, *uv, ink, ink);
  }
}
