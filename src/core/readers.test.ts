import { amountValue, financialPage, nullableDate, record, textValue } from './finance/financialValues';
import { normalizePage } from './paging/pages';
import { recoveryChallenge } from './recoveryRules';
import { readOptionalAndroidCourseProgress } from './request/courseProgress';
import { testReader } from './testing/replies';

const id = '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d';

const challenge = { challengeId: id, expiresInSeconds: 300, retryAfterSeconds: 60 };
testReader('a code request', (reply) => recoveryChallenge(reply, '13800000000', 0), challenge);

testReader('course progress', (reply) => readOptionalAndroidCourseProgress(Promise.resolve(reply)), []);

testReader('a list', (reply) => normalizePage(reply), { items: [], total: 12, page: 1, pageSize: 10 });

const earning = (value: unknown) => {
  const { title, amountMinor, paidAt } = record(value);
  return { title: textValue(title), amount: amountValue(amountMinor), paid: nullableDate(paidAt, '') };
};
const earnings = { items: [{ title: 'a', amountMinor: 5, paidAt: null }], total: 1, page: 1, pageSize: 10 };
testReader('a page of money records', (reply) => financialPage(reply, earning, 1, 10), earnings);
