import { NonpaymentInputError } from '../../core/messages/inputErrors';
import { publishStorageScope } from '../../core/session/publishStorage';
import { is } from '../../core/shape';
import { scopedRecord } from '../scopedRecord';
import {
  type DraftStoreOptions,
  type LocalPublishDraft,
  localPublishDraft,
  readLocalPublishDraft,
  unreadableDraft,
} from './localPublishDraft';

/** The earlier format, with one draft for each community. The single store falls back on it. */
export function createLocalPublishDraftStore(options: DraftStoreOptions) {
  const { accountId, communityId, kind, isCurrent } = options;
  const scope = publishStorageScope({ ...options, prefix: 'publish-local' });
  const record = scopedRecord(scope, {
    shape: is.exact({
      version: is.equal(2),
      apiOrigin: is.equal(scope.origin),
      accountId: is.equal(accountId),
      communityId: is.equal(communityId),
      kind: is.equal(kind),
      draft: localPublishDraft,
    }),
    damaged: unreadableDraft,
    check() {
      if (!isCurrent()) throw new NonpaymentInputError('账号或页面已变化，请重新进入');
    },
  });

  return {
    read: async (): Promise<LocalPublishDraft | null> => (await record.read())?.draft ?? null,
    async save(given: LocalPublishDraft): Promise<void> {
      const draft = readLocalPublishDraft(given);
      await record.write({ version: 2, apiOrigin: scope.origin, accountId, communityId, kind, draft });
    },
    clear: record.remove,
  };
}
