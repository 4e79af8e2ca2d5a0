import { isIsoDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { refusal } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';

export const workspaceFault = refusal('开票工作区暂时无法核对，请重新查询');

// oxlint-disable-next-line no-control-regex
const HIDDEN = /[\u0000-\u001f\u007f\u202a-\u202e\u2066-\u2069]/;

/** A text on one line that isn't blank and hides nothing. */
export const visibleText = (max: number) => is.filled(max).where((text) => !HIDDEN.test(text));

export const count = is.integer(0);
export const instant = visibleText(64).where(isIsoDateTime);
export const entityId = is.readBy((value) => nativeEntityId(visibleText(512).require(value, workspaceFault)));
