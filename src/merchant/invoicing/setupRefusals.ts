import { isOneOf } from '../../core/json';
import { refusal } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';

export const NO_INVOICING_RIGHT = '未获得开票管理权限，请联系管理员或社群主';
export const UNVERSIONED_RIGHT = '当前管理权限无法核对，请重新进入';

export const rightChanged = refusal('开票管理权限已变化，请重新查询');

/** Whether the server has turned a write down for certain. */
export function provesNotApplied(failure: unknown): boolean {
  const { status, code } = fieldsOf(failure);
  return (
    isOneOf([400, 403, 409, 422], status) && !isOneOf(['RESULT_UNKNOWN', 'PROVIDER_RESULT_UNKNOWN'], code)
  );
}
