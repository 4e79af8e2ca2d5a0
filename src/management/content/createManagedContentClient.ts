import { nativeEntityId } from '../../core/ids';
import { isOneOf, isSafeInteger } from '../../core/json';
import { UserInputError } from '../../core/messages/inputErrors';
import { withPageParams } from '../../core/paging/pages';
import { fieldsOf } from '../../core/request/apiError';
import { type NonpaymentScope, scopedNonpaymentRequest } from '../../core/request/scopedRequest';
import { holdsActively, requireRight } from '../../core/session/requireRight';
import { incompleteContent, type ManagedContentKind, readManagedContentPage } from './managedContentPage';

/** The right to manage this community's content is gone. */
export class ManagedContentAccessError extends UserInputError {}

export type ManagedContentClient = ReturnType<typeof createManagedContentClient>;

export function createManagedContentClient(scope: NonpaymentScope, communityId: string) {
  const base = `/communities/${nativeEntityId(communityId)}`;
  const holder = { accountId: scope.accountId, communityId };
  const send = scopedNonpaymentRequest(scope);
  const refusal = () => new ManagedContentAccessError('内容管理权限已变化，请重新进入当前社群');

  return {
    async authorize(signal?: AbortSignal): Promise<void> {
      await requireRight(send, holder, holdsActively('content.manage'), refusal, {
        signal,
        cache: 'no-store',
      });
    },

    async page(kind: ManagedContentKind, page: number, pageSize: number, signal?: AbortSignal) {
      const isInBounds = isSafeInteger(page, 1) && isSafeInteger(pageSize, 1, 100);
      if (!isOneOf(['posts', 'comments'], kind) || !isInBounds) throw incompleteContent();
      const path = withPageParams(`${base}/${kind}/manage/page`, page, pageSize);
      const reply = await send(path, { signal, cache: 'no-store' }).catch((failure: unknown) => {
        const isUnavailable = isOneOf([404, 501], fieldsOf(failure).status);
        throw isUnavailable ? new UserInputError('内容管理暂不可用，请稍后重试') : failure;
      });
      return readManagedContentPage(reply, { communityId, kind, page, pageSize });
    },
  };
}
