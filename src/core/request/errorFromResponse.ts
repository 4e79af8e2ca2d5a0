import { isRecord, type JsonRecord } from '../json';
import { ApiError, classifyHttpStatus, isRetryableHttpStatus } from './apiError';
import { androidOptionalCourseProgressCode } from './courseProgress';
import { androidKnownBusinessErrorCode, androidRequestErrorMessage } from './errorMessages';

/** The sentence prefers the code that we recognise; the error keeps the one that the server sent. */
export function errorFromResponse(status: number, body: JsonRecord, path: string, method: string): ApiError {
  const known =
    androidOptionalCourseProgressCode({ path, method, status, body }) ??
    androidKnownBusinessErrorCode(body.code) ??
    androidKnownBusinessErrorCode(body.message);
  const nested = isRecord(body.error) && typeof body.error.code === 'string' ? body.error.code : undefined;
  return new ApiError(
    androidRequestErrorMessage({ path, method, status, code: known ?? body.code }),
    classifyHttpStatus(status),
    status,
    body.code ?? nested ?? known,
    body.requestId,
    isRetryableHttpStatus(status),
  );
}
