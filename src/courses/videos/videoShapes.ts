import { isDateTime } from '../../core/dateTime';
import { isDigest, nativeEntityId } from '../../core/ids';
import { is } from '../../core/shape';

/** A text that isn't a UUID has a sentence of its own; any other value merely doesn't fit. */
export const entityId = is.string.where((id) => nativeEntityId(id) === id);
export const timestamp = is.text(1, 64).where(isDateTime);
export const errorCode = is.nullable(is.text(0, 128));
export const bindingRevision = is.either(isDigest);
export const fingerprint = is.matching(/^([\da-f]{32}){1,2}$/i);
