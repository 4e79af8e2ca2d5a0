import { nativeEntityId } from '../../../core/ids';
import { isRecord } from '../../../core/json';
import { NonpaymentInputError } from '../../../core/messages/inputErrors';
import { type Checked, is } from '../../../core/shape';
import { isFilledText } from '../../../core/text';
import { type CreationOwner, statusOf } from './creationJournal';

const CREATOR_FIELD = { activity: 'organizerUserId', course: 'ownerUserId' } as const;

/** Whose creation a reply must be about, and which, once that is known. */
type Expected = CreationOwner & { subjectId: string | null };

const subjectOf = ({ communityId, kind, subjectId }: Expected) =>
  is.record({
    id: is.string.where((id) => subjectId === null || id === subjectId),
    communityId: is.equal(communityId),
    title: isFilledText,
    status: statusOf(kind),
  });

export type CreatedSubject = Checked<typeof subjectOf>;

export function readCreatedSubject(reply: unknown, expected: Expected): CreatedSubject {
  if (!isRecord(reply)) throw new NonpaymentInputError('原创建结果暂时无法确认，记录已保留');
  const subject = subjectOf(expected).read(reply);
  if (!subject || reply[CREATOR_FIELD[expected.kind]] !== expected.accountId) {
    throw new NonpaymentInputError('原创建结果与当前账号或社群不符，记录已保留');
  }
  nativeEntityId(subject.id);
  return subject;
}
