// The client of the backend's bonus service. A refusal that the service explains fails with
// BonusesApiException.
#pragma once

#include "backend/ApiServiceBase.h"
#include "economy/Bonus.h"

struct RewardResult {
  JsonValue Result;
  int StatusCode = 0;
  std::string Status;
  void Bind(auto& f) { f("result", Result)("statusCode", StatusCode)("status", Status); }
};

struct SkuUnitResult {
  std::optional<::SkuUnit> SkuUnit;
  std::optional<::RewardResult> RewardResult;
  void Bind(auto& f) { f("skuUnit", SkuUnit)("rewardResult", RewardResult); }
};

struct CollectedBonus : BonusBase {
  std::string Status;
  std::vector<SkuUnitResult> SkuUnitResults;
  void Bind(auto& f) {
    BonusBase::Bind(f);
    f("status", Status)("skuUnitResults", SkuUnitResults);
  }
};

struct CollectedBonusRecord {
  std::string Status;
  std::int64_t Id = 0;
  std::optional<CollectedBonus> CollectDetails;
  void Bind(auto& f) { f("status", Status)("id", Id)("collectDetails", CollectDetails); }
};

struct CollectedBonusBatch {
  std::string Status;
  std::vector<CollectedBonusRecord> CollectResults;
  void Bind(auto& f) { f("status", Status)("collectResults", CollectResults); }
};

struct BonusesApiException : ApiResponseException {
  BonusesApiException(std::string methodName, int errorCode, std::string errorDescription,
                      std::string incidentId, const HttpResponseWithStringContent& response);
  std::string MethodName;
  int ErrorCode;
  std::string ErrorDescription, IncidentId;
};

class IBonusApiService {
 public:
  virtual ~IBonusApiService() = default;
  virtual IPromise<std::vector<Bonus>> GetUserBonusesAsync(CancellationToken token) = 0;
  virtual IPromise<CollectedBonus> CollectBonusAsync(std::int64_t bonusId, CancellationToken token) = 0;
  virtual IPromise<CollectedBonusBatch> CollectBonusesAsync(std::vector<std::int64_t> bonusIds,
                                                            CancellationToken token) = 0;
  virtual IPromise<> DeleteBonusAsync(std::int64_t bonusId, CancellationToken token) = 0;
};

class BonusApiService final : public ApiServiceBase, public IBonusApiService {
 public:
  BonusApiService(std::string serviceUrl, std::shared_ptr<IHttpService> http,
                  std::shared_ptr<IDtoFormatter> formatter)
      : ApiServiceBase(std::move(serviceUrl), std::move(http), std::move(formatter)) {}

  IPromise<std::vector<Bonus>> GetUserBonusesAsync(CancellationToken token) override;
  IPromise<CollectedBonus> CollectBonusAsync(std::int64_t bonusId, CancellationToken token) override;
  IPromise<CollectedBonusBatch> CollectBonusesAsync(std::vector<std::int64_t> bonusIds,
                                                    CancellationToken token) override;
  IPromise<> DeleteBonusAsync(std::int64_t bonusId, CancellationToken token) override;

 private:
  std::string Url(std::string_view operation, const std::vector<std::int64_t>& bonusIds) const;
  IPromise<HttpResponseWithStringContent> MakeRequestAsync(HttpMethod method, std::string url,
                                                           std::string methodName, CancellationToken token);
  void ValidateResponse(const HttpResponseWithStringContent& response, const std::string& methodName) const;
  template <class T>
  T Parse(const HttpResponseWithStringContent& response) const;
};
