import { isIsoDateTime } from '../../../core/dateTime';
import { nativeEntityId } from '../../../core/ids';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { is } from '../../../core/shape';

export const workspaceFault = () => new NonpaymentInputError('开票工作区暂时无法核对，请重新查询');

// oxlint-disable-next-line no-control-regex
const HIDDEN = /[\u0000-\u001f\u007f\u202a-\u202e\u2066-\u2069]/;

export const boundedText = (max: number) =>
  is.text(1, max).where((text) => text.trim() !== '' && !HIDDEN.test(text));

export const count = is.integer(0);
export const instant = boundedText(64).where(isIsoDateTime);
export const entityId = is.readBy((value) => nativeEntityId(boundedText(512).require(value, workspaceFault)));
