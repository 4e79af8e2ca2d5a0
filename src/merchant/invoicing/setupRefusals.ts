import { refusal } from '../../core/messages/inputErrors';
import { fieldsOf, isRefusal } from '../../core/request/apiError';

export const NO_INVOICING_RIGHT = '未获得开票管理权限，请联系管理员或社群主';
export const UNVERSIONED_RIGHT = '当前管理权限无法核对，请重新进入';

export const rightChanged = refusal('开票管理权限已变化，请重新查询');

/** Whether the server has turned a write down for certain. Too many requests don't count here. */
export const provesNotApplied = (failure: unknown): boolean =>
  isRefusal(failure) && fieldsOf(failure).status !== 429;
