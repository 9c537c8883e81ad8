/*
 * Builds the exception for an answer whose error body could be read, with the details both in the
 * message and in fields.
 */
#include "userservice/Errors.h"

// A field that the body lacks is printed as empty text. The base is constructed before the
// members, so methodName may be moved only afterwards, once the message has used it.
UserServiceApiException::UserServiceApiException(UserServiceError type, std::string methodName,
                                                 const UserServiceErrorResponse& body,
                                                 HttpResponseWithStringContent response)
    : ApiResponseException(response,
                           fmt::format("API response status code: {} endpoint method name: {}, error "
                                       "code: {}, error description: {}, incident id: {}",
                                       response.StatusCode, methodName, body.code.value_or(""),
                                       body.message.value_or(""), body.incidentId.value_or(""))),
      Type(type),
      MethodName(std::move(methodName)),
      ErrorCode(body.code),
      ErrorDescription(body.message),
      IncidentId(body.incidentId) {}
