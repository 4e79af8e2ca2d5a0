import { FreeEntryIntentError } from '../../core/messages/inputErrors';
import { fieldsOf } from '../../core/request/apiError';

export const originalRefusal = () =>
  new FreeEntryIntentError('原报名请求无法安全核对，记录已保留；不会自动重新报名或付款');

export function refuseUnless(condition: unknown): asserts condition {
  if (!condition) throw originalRefusal();
}

/** However the step fails, the member gets the one refusal. */
export async function orRefuse<T>(step: () => Promise<T>): Promise<T> {
  try {
    return await step();
  } catch {
    throw originalRefusal();
  }
}

export const PRICE_CHANGED = 'ACTIVITY_REGISTRATION_PRICE_CHANGED';

/** The server has refused the request as it's stored, and has said why. */
export class RegistrationRequestConflictError extends FreeEntryIntentError {
  readonly registrationCode: typeof PRICE_CHANGED | undefined;

  constructor(message: string, registrationCode?: typeof PRICE_CHANGED) {
    super(message);
    this.registrationCode = registrationCode;
  }
}

export function registrationRequestConflict(error: unknown): RegistrationRequestConflictError | null {
  const { status, code } = fieldsOf(error);
  if (status !== 409) return null;
  switch (code) {
    case PRICE_CHANGED:
      return new RegistrationRequestConflictError(
        '票价已变化，原请求已保留。请重新核对票价，不会修改原请求或自动重新报名、付款。',
        PRICE_CHANGED,
      );
    case 'ACTIVITY_REGISTRATION_FREE_ONLY_PRICE_CHANGED':
      return new RegistrationRequestConflictError(
        '票价已变化，当前不能免费报名。原请求已保留，请刷新活动核对，不会自动转为付费报名。',
      );
    case 'ACTIVITY_REGISTRATION_REQUEST_CHANGED':
      return new RegistrationRequestConflictError(
        '报名请求与原记录不一致，原记录已保留。请查询原报名，不会修改原请求或重新报名。',
      );
    default:
      return null;
  }
}
