// Every route of the maker's backend: asked well, twice in a row, without a session, and with rubbish.
#include <gtest/gtest.h>

#include "engine/Sprite.h"
#include "server/TestServer.h"
#include "server/maker/Bonuses.h"

namespace server {
extern const Service accounts, profiles, progress, configuration, consent, events, social, shop, messages,
    bonuses, races, contests;
}
using namespace server;

namespace {

struct Row {
  std::string request, body;
  // What the answer holds at least; a text "*" stands for any value but null. Empty: 204.
  std::string answer;
  enum { PLAYER, ANYBODY, PERSON } who = PLAYER;  // PERSON: with the social network's token
  bool sameAgain = true;                          // else it holds new tokens
};

const std::string Registered = "{'loginToken':'*', 'firstRegistration':'*', 'installationToken':'*'}";
const std::string Tokens = "{'sessionToken':'*', 'refreshToken':'*'}",
                  Linkable = "{'connectAvailable':true, 'connectType':1}";
const std::string Race = "/plok-event-service/public/event/dash-1714564800/user/";
const std::string RaceBoard =
    "{'id':'dash-1714564800', 'bucket':'*', 'status':'RUNNING', 'eventStart':1714564800, "
    "'eventEnd':1714586400, 'start':'*',"
    " 'end':1714586400, 'config':{'levels':['*']}, 'user':{'userId':'$me', 'prizeStatus':'*', 'prizes':'*'},"
    " 'leaderboard':[{'userId':'*', 'position':1, 'name':'*', 'countryCode':'*', 'gameStatus':'*',"
    " 'scoreData':{'levelsCompleted':'*', 'lastLevelCompletedTimestamp':'*'}}]}";
const std::string League = "/contests-api/public/v1/runs/TOURNAMENT_WOOD-1714348800";
const std::string Coins = "{'skuId':0, 'skuData':{'amount':25}}";
const std::string CollectedBonus = "{'id':$bonus, 'status':'*', 'skuUnitResults':[{'skuUnit':" + Coins +
                                   ", 'rewardResult':{'statusCode':0}}]}";

// In the order of a player's day.
const Row Rows[] = {
    {"POST /mobile-user-registration-service/migration/registration/android",
     "{'guid':'anna', 'installationToken':null}", Registered, Row::ANYBODY, false},
    {"POST /login-service/v2/login/mobile", "{'loginToken':'$loginToken', 'clientLanguage':'de'}", Tokens,
     Row::ANYBODY, false},
    {"POST /login-service/v2/refresh/mobile", "{'refreshToken':'$refreshToken'}", Tokens, Row::ANYBODY,
     false},
    {"GET /login-service/me", "",
     "{'userId':'$me', 'sessionId':'*', 'credentialType':'device', 'credentialValue':'*', "
     "'activeCredentialTypes':['device']}"},
    {"POST /login-tracking-service/public/v2/track/android", "{'guid':'anna'}", ""},
    {"GET "
     "/facebook-user-registration-service/v2/connect/mobile/evaluation/openid?facebookOpenIdToken=$social",
     "", Linkable},
    {"POST /facebook-user-registration-service/v2/connect/mobile/signedrequest",
     "{'facebookSignedRequest':'$social'}", ""},
    {"POST /facebook-user-registration-service/registration/mobile/accesstoken",
     "{'facebookAccessToken':'$social'}", Registered, Row::ANYBODY, false},
    {"GET "
     "/appleid-user-registration-service/connect/zkv-mobile/evaluation/identitytoken?identityToken=$social",
     "", Linkable},
    {"POST /appleid-user-registration-service/connect/zkv-mobile/identitytoken",
     "{'identityToken':'$social'}", ""},
    {"POST /appleid-user-registration-service/registration/zkv-mobile/identitytoken",
     "{'identityToken':'$social'}", Registered, Row::ANYBODY, false},
    {"POST /external-user-registration-service/public/registration/external-token", "{'externalToken':'x'}",
     Registered, Row::ANYBODY, false},
    {"POST /external-user-registration-service/public/connect", "{'externalId':'y'}", ""},
    {"PUT /user-profile-service/v2/public/profile", "{'source':'client', 'entity':{'displayName':'Änna'}}",
     "{}"},
    {"GET /user-profile-service/v2/public/profile", "", "{'displayName':'Änna'}"},
    {"GET /vrel-config-service/auth/config?keyNames=featureFlags,nothing", "",
     "{'data':[{'key':'featureFlags', 'segmentId':'*', 'data':{'dash':true, 'chase':true, "
     "'clientEventStream':true, 'hatTrick':true}}]}"},
    {"POST /plok-user-service/public/progress",
     "{'data':[{'key':'map', 'data':{'lv':25, 'cp':3}, 'version':0}]}",
     "{'data':[{'key':'map', 'version':1}]}"},
    {"GET /plok-user-service/public/progress?keyNames=levels,map", "",
     "{'data':[{'key':'map', 'data':{'lv':25}, 'version':1}]}"},
    {"POST /plok-user-service/public/progress/facebook",
     "{'keyName':'map', 'facebookUserIds':['102', '101', '1001']}",
     "{'data':[{'facebookUserId':'101', 'data':{'lv':25, 'cp':3}}, {'facebookUserId':'1001', "
     "'data':{'lv':'*', 'sc':'*'}}]}"},
    {"POST /vrel-consent-service/public/consent", "{'type':'gdpr', 'accepted':true}",
     "{'gdpr':{'accepted':true}}"},
    {"GET /vrel-consent-service/public/consent", "",
     "{'gdpr':{'timestamp':1714564800, 'version':1, 'accepted':true}}"},
    {"POST /client-event-stream/authenticated/events", "[{'eventName':'a'}]", ""},
    {"POST /client-event-stream/non-authenticated/events", "[{'eventName':'b'}]", "", Row::ANYBODY},
    {"GET /social/people", "", "{'data':[{'id':'101', 'name':'*', 'picture':{'data':{'url':'*'}}}]}",
     Row::ANYBODY},
    {"POST /social/login", "{'id':'102'}", "{'id':'102', 'accessToken':'*'}", Row::ANYBODY, false},
    {"GET /social/me", "",
     "{'id':'101', 'name':'*', 'picture':'*', 'friends':{'data':[{'id':'102', 'name':'*', 'picture':'*'}]}}",
     Row::PERSON},
    {"POST /social/requests", "{'action_type':'send', 'object':'life', 'to':['7', '102']}", "{'to':['102']}",
     Row::PERSON},
    {"GET /social/requests", "", "{'data':[]}", Row::PERSON},
    {"DELETE /social/requests/5", "", "{'success':true}", Row::PERSON},
    {"GET /vrel-payments-service/public/page?pageTypeId=152", "",
     "{'pageId':3, 'pageTypeId':152, 'usePageId':false, 'additionalData':{'promoStart':'0', 'promoEnd':'0', "
     "'isPromoSale':'false'}, 'options':[{'optionId':'*', 'cost':'*', 'mobileProductName':'plok.piggy_bank', "
     "'bundle':[{'skuId':0, 'default':true, 'skuData':{'amount':'300'}}], 'additionalData':{'tier':'2'}}]}"},
    {"GET /vrel-payments-service/public/page?pageId=4", "",
     "{'pageTypeId':153, 'options':[{'mobileProductName':'plok.bundle_starter', "
     "'additionalData':{'isBundle':'true'}}]}"},
    {"GET /vrel-payments-service/public/mobile-products", "",
     "{'products':[{'productId':'*', 'productName':'*', 'cost':'*', 'costPackageId':'*', "
     "'costPackageName':'*'}]}"},
    {"GET /plok-inapps/public/client/events/mapIcon", "",
     "[{'id':5, 'priority':'*', 'expiration':'*', 'data':{'type':'Soft Currency Purchase', "
     "'configuration':{'actionType':0, 'coinCost':50, 'bonus':[{'skuId':4400003, 'skuData':{'amount':2}}], "
     "'PaymentPage':null}}}, {'data':{'configuration':{'paymentPageId':2, "
     "'PaymentPage':{'options':['*']}}}}]"},
    {"GET /assets-service/public/assets?assetIds=InApp_5", "",
     "[{'id':'InApp_5', 'data':[{'name':'image', 'data':'*', 'type':0}, {'name':'iconImage'}]}]"},
    {"GET /pictures/gift.png", "", "null", Row::ANYBODY},
    {"POST /plok-inapps/public/client/viewed", "{'inAppIds':[5, 77]}", "null"},
    {"GET /plok-user-service/public/commands", "",
     "{'commands':[{'id':'$command', 'name':'AddCoins', 'created_at':1714564800, 'completed_at':0, "
     "'argument':{'amount':100}}]}"},
    {"POST /plok-user-service/public/commands", "{'commands':[{'id':'$command', 'completed_at':5}]}", ""},
    {"GET /bonus-frontend/v3/bonus", "",
     "[{'id':$bonus, 'bonusTypeId':7, 'activeFromTs':'*', 'activeToTs':'*', 'createdTs':'*', "
     "'additionalData':{}, 'skuUnits':[" +
         Coins + "]}]"},
    {"POST /bonus-frontend/v3/bonus/collect?bonusId=$bonus", "", CollectedBonus},
    {"POST /bonus-frontend/v3/bonus/batch-collect?bonusId=$bonus&bonusId=9", "",
     "{'status':'FAILED', 'collectResults':[{'status':'SUCCESS', 'collectDetails':" + CollectedBonus +
         "}, {'status':'FAILED', 'id':9}]}"},
    {"DELETE /bonus-frontend/v3/bonus?bonusId=$bonus", "", ""},
    {"POST " + Race + "join", "", RaceBoard},
    {"POST " + Race + "score", "{'scoreData':{'levelsCompleted':5, 'lastLevelCompletedTimestamp':0}}",
     RaceBoard},
    {"GET " + Race + "leaderboard", "", RaceBoard},
    {"POST " + Race + "claim", "", RaceBoard},
    {"POST " + League, "", ""},
    {"GET /contests-api/public/v1/runs/active?tags=TOURNAMENT_WOOD", "",
     "{'contestRuns':[{'runId':'TOURNAMENT_WOOD-1714348800', 'name':'*', 'tags':['TOURNAMENT_WOOD'], "
     "'timeToStartMs':0, 'timeToFinishMs':388800000, 'timeLeftToJoinRunMs':'*', "
     "'timeLeftToEnterBoardMs':'*', 'durationMs':604800000, 'joined':true, 'inBoard':true, "
     "'user':{'rank':'*', 'score':107374182403, 'runId':'*', 'inBoard':true}}]}"},
    {"GET " + League + "/board/players?offset=2&limit=1", "",
     "{'runId':'*', 'totalPlayersCount':50, 'players':[{'userId':'*', 'name':'*', 'score':'*', 'rank':3}]}"},
    {"GET " + League + "/board/players-with-rewards", "",
     "{'players':[{'rank':1, 'rewards':{'skuList':[{'skuId':0, 'skuData':{'amount':60}}]}}]}"},
    {"GET " + League + "/board/window/players?above=0&below=1", "",
     "{'players':[{'userId':'$me', 'name':'Änna'}, '*']}"},
    {"DELETE /mobile-user-registration-service/secure/registration/android?clientTypeName=a&guid=anna", "",
     ""},
};

bool Holds(const JsonValue& seen, const JsonValue& wanted) {
  if (wanted == JsonValue("*")) return !seen.IsNone();
  if (seen.Type() != wanted.Type()) return false;
  for (std::size_t i = 0; i < wanted.Items().size(); i++)
    if (!Holds(seen[i], wanted[i])) return false;
  for (auto& [name, value] : wanted.Members())
    if (!seen.Has(name) || !Holds(seen[name], value)) return false;
  return wanted.IsArray() || wanted.IsObject() || seen == wanted;
}

// The same shape, with values that make no sense.
JsonValue Spoilt(const JsonValue& good, const JsonValue& filling) {
  JsonValue bad = good.IsArray() ? JsonValue::Array() : filling;
  for (auto& item : good.Items()) bad.Add(Spoilt(item, filling));
  if (good.IsObject()) bad = JsonValue::Object();
  for (auto& [name, value] : good.Members()) bad.Set(name, Spoilt(value, filling));
  return bad;
}

struct MakerRoutes : testing::Test {
  MakerRoutes() {
    s->Do([&](Call& c) {
      known["$bonus"] = std::to_string(GiveBonus(c, anna.id, 7, 25));
      known["$command"] = std::to_string(GiveCommand(c, anna.id, "AddCoins", 100));
    });
  }
  std::string Filled(std::string text) const {
    for (auto& [name, value] : known)
      for (std::size_t at; (at = text.find(name)) != text.npos;) text.replace(at, name.size(), value);
    return text;
  }
  std::string Body(const Row& row) const { return row.body.empty() ? "" : Json(Filled(row.body)).Write(); }
  Caller Sender(const Row& row) const {
    return row.who == Row::PLAYER ? anna
                                  : Caller{anna.port, row.who == Row::PERSON ? known.at("$social") : ""};
  }

  TestServer s;
  Caller anna = s.Player("anna");
  std::map<std::string, std::string> known{{"$me", std::to_string(anna.id)},
                                           {"$social", SocialToken(anna, 101)}};
  const std::map<std::string, std::string> headers{{"request_id", "1"}};
};

TEST_F(MakerRoutes, AnswerInTheirFormsTwiceAndOnlyWithASession) {
  for (auto& row : Rows) {
    SCOPED_TRACE(row.request);
    const std::string request = Filled(row.request), body = Body(row);
    if (row.who != Row::ANYBODY) {
      EXPECT_EQ(s.Stranger().Send(request, body, headers).status, 401);
      const std::string otherKind = row.who == Row::PLAYER ? known["$social"] : anna.session;
      EXPECT_EQ((Caller{anna.port, otherKind}.Send(request, body, headers).status), 401);
    }
    const Reply first = Sender(row).Send(request, body, headers),
                again = Sender(row).Send(request, body, headers);
    EXPECT_EQ(first.status, row.answer.empty() ? 204 : 200);
    if (!row.answer.empty()) EXPECT_TRUE(Holds(first.body, Json(Filled(row.answer)))) << first.bytes;
    EXPECT_EQ(again.status, &row == std::end(Rows) - 1 ? 401 : first.status)
        << "only a deleted account is gone";
    if (row.sameAgain && again.status != 401) EXPECT_EQ(again.bytes, first.bytes);
    for (std::string token : {"loginToken", "refreshToken"})
      if (first.body.Has(token)) known["$" + token] = first.body[token].Text();
  }
}

TEST_F(MakerRoutes, TakeRubbishCalmly) {
  const JsonValue fillings[] = {std::numeric_limits<std::int64_t>::min(), 1e300, "'; drop table players; --",
                                Json("[{}]")};
  for (auto& row : Rows) {
    SCOPED_TRACE(row.request);
    const std::string request = Filled(row.request);
    auto calm = [&](const std::string& line, const std::string& body) {
      const int status = Sender(row).Send(line, body, headers).status;
      EXPECT_TRUE(status >= 200 && status < 500) << status << " for " << line << " " << body;
    };
    if (const auto value = request.rfind('='); value != request.npos)
      for (auto spoilt : {"", "-9223372036854775808", "9223372036854775807", "%00%ff,,.."})
        calm(request.substr(0, value + 1) + spoilt, "");
    if (!row.body.empty()) {
      EXPECT_EQ(Sender(row).Send(request, "{\"cut\":", headers).status, 400);
      for (auto& filling : fillings) {
        calm(request, filling.Write());
        calm(request, Spoilt(Json(row.body), filling).Write());
      }
    }
    Sender(row).Send(request, Body(row), headers);  // the next rows build on it
  }
}

TEST(MakerRoutesTable, HasARowForEveryRoute) {
  auto fits = [](std::string_view route, std::string_view request) {
    request = request.substr(0, request.find('?'));
    for (std::size_t open; (open = route.find('{')) != route.npos; route.remove_prefix(route.find('}') + 1)) {
      if (!request.starts_with(route.substr(0, open))) return false;
      request.remove_prefix(std::min(request.find('/', open), request.size()));
    }
    return route == request;
  };
  for (auto service : {&accounts, &profiles, &progress, &configuration, &consent, &events, &social, &shop,
                       &messages, &bonuses, &races, &contests})
    for (auto& route : service->routes)
      EXPECT_TRUE(std::ranges::any_of(Rows, [&](auto& row) { return fits(route.request, row.request); }))
          << route.request;
}

TEST_F(MakerRoutes, EveryPictureThatIsNamedIsThereAndNoOtherFile) {
  std::vector<std::string> names;
  s->Do([&](Call& c) {
    for (auto list : {&c.rules["Messages"], &c.rules["Social"]["people"], &c.rules["Social"]["neighbours"]})
      for (auto& item : list->Items())
        for (auto field : {"image", "iconImage", "picture"})
          if (item.Has(field)) names.push_back(item[field].Text());
  });
  EXPECT_GT(names.size(), 10u);
  for (auto& name : names)
    EXPECT_FALSE(Picture::Decode(anna.Get("/pictures/" + name + ".png").bytes).Empty()) << name;
  for (auto path : {"..%2F..%2Ficon.png", "%2E%2E", "gift.svg", "stamp"})
    EXPECT_EQ(anna.Get(std::string("/pictures/") + path).status, 404) << path;
}

}  // namespace
