import { isTextRecord } from '../../core/json';
import { is } from '../../core/shape';
import { isFilledText, textOf } from '../../core/text';

/** A new attachment, and where its bytes go. A time that can't be read is never later than now. */
export const putGrant = is.record({
  attachment: is.record({ id: isFilledText }),
  upload: is.record({
    method: is.equal('PUT'),
    uploadUrl: isFilledText,
    headers: is.readBy((headers) => (isTextRecord(headers) ? headers : {})),
    expiresAt: is.readBy((time) => (time ? Date.parse(textOf(time)) : Infinity)),
  }),
});
