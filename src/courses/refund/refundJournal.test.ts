/*
 * Runs the refund journal, the sending and lookup around it, the read pointer and finally the
 * whole panel against a sandbox server. Most tests begin with one request of 100 diamonds already
 * written down but not sent. They then settle it, damage its stored text or falsify a server
 * reply, and compare the stored entries and the requests sent with what is allowed. The last test
 * replays the panel's flow with crashes in it.
 */
import { expect, test } from 'vitest';

import { courseRefundRequestView } from '../../../sandbox/world/courseRefunds';
import { type Life, surviveCrashes } from '../../core/testing/crashes';
import { GET_REQUESTS, POST_REQUEST, refundScene } from '../testing/refundScene';
import { lookupCourseRefund, retryOriginalCourseRefund, sendCourseRefund } from './originalRefund';
import { readCourseRefundHistory } from './refundHistory';
import { courseRefundJournal } from './refundJournal';
import { courseRefundReadPointer } from './refundReadPointer';

const always = () => true;

async function begun() {
  const scene = await refundScene();
  const { purchase } = await readCourseRefundHistory(scene.port, scene.purchase.id);
  const journal = courseRefundJournal(scene.scope);
  // The purchase is read once and reused, so each later `begin` is judged by the diamonds that
  // remained at that time. The spaces around the reason must be trimmed for the record to pass.
  const begin = (mayReplace = true, diamonds = 100) =>
    journal.begin(purchase, diamonds, ' 买错了 ', mayReplace, always);
  const record = await begin();
  // Keys come in the order of their first insertion, and overwriting one doesn't move it. Right
  // after `begun` this is the journal's key; after a replacement it is the archive's, although the
  // journal was written last.
  const lastKey = () => [...scene.stored.keys()].at(-1)!;
  const latest = () => courseRefundRequestView(scene.world.courseRefunds.all[0]!);
  return { ...scene, lastKey, journal, begin, record, latest };
}

test('a request gives way only when it is settled, and is archived first', async () => {
  const { port, world, journal, begin, record, stored, lastKey, latest } = await begun();
  const key = lastKey();
  expect(key).toMatch(/^ztv_course_refund_v1_005b0022[0-9a-f]+005d$/);
  await expect(begin()).rejects.toThrow('已有原退钻申请，请先查询原申请结果');
  await sendCourseRefund(port, record);
  // The first refusal met a request without any result, this one a request that the server holds
  // as pending. Neither is settled.
  await expect(begin()).rejects.toThrow('已有原退钻申请，请先查询原申请结果');

  world.later.decide('course refund', 'rejected');
  const settled = await journal.observe(record, latest(), always);
  await expect(begin(false)).rejects.toThrow('已有原退钻申请，请先查询原申请结果');
  // The amount is checked before the earlier request is looked at. 4621 is one more than what
  // remains, and 4620 below takes all of it.
  await expect(begin(true, 4621)).rejects.toThrow('请填写当前可退范围内的整数钻数和申请原因');
  const next = await begin(true, 4620);
  expect(next.requestKey).not.toBe(record.requestKey);
  expect(lastKey().startsWith(`${key}_history_`)).toBe(true);
  // The archived text equals the settled record byte for byte, so loading and storing again may
  // change neither values nor key order.
  expect(stored.get(lastKey())).toBe(JSON.stringify(settled));
  // The old record no longer matches the stored request key, so a late answer can't land on the
  // new request.
  await expect(journal.observe(record, latest(), always)).rejects.toThrow('原申请或页面已变化');
});

test('a settled result never changes, and is never sent again', async () => {
  const { port, world, faults, sent, journal, record, latest } = await begun();
  const { result: pending } = await sendCourseRefund(port, record);
  // The course id serves as a well-formed id that belongs to another request.
  const another = { ...pending, id: record.courseId };
  await expect(journal.observe(record, another, always)).rejects.toThrow('返回的退钻记录不属于原申请');
  world.later.decide('course refund');
  const settled = await journal.observe(record, latest(), always);

  // `record` still has a null result, yet the change is noticed, because the journal compares with
  // what it has stored.
  await expect(journal.observe(record, pending, always)).rejects.toThrow('已确认的原申请结果发生变化');
  faults.once(`${GET_REQUESTS}/{requestId}`, { answer: JSON.stringify(pending) });
  await expect(lookupCourseRefund(port, record)).rejects.toThrow('原退钻申请结果暂不一致');
  faults.once(`${GET_REQUESTS}/operations/{key}`, { change: 'state', to: 'not_found' });
  await expect(lookupCourseRefund(port, record)).rejects.toThrow('原退钻申请查询结果暂未确认');
  // Here the server denies knowing a request whose result is already stored. Believing it would
  // send the request again.
  faults.once(`${GET_REQUESTS}/operations/{key}`, { answer: '{"state":"not_found","request":null}' });
  await expect(retryOriginalCourseRefund(port, settled, true, always)).rejects.toThrow('不会重复提交');
  // Without a fault the same retry succeeds, and the count below shows that it didn't post a
  // second time.
  await retryOriginalCourseRefund(port, settled, true, always);

  expect(await journal.read()).toEqual(settled);
  expect(sent(POST_REQUEST)).toHaveLength(1);
});

test('a retry that is no longer allowed at its last step sends nothing', async () => {
  const { port, sent, record } = await begun();
  const before = sent('GET /auth/me').length;
  // Permission lasts until two more identity checks have gone out, so it is lost during the retry
  // and not before it.
  const mayRetry = () => sent('GET /auth/me').length < before + 2;
  await expect(retryOriginalCourseRefund(port, record, true, mayRetry)).rejects.toThrow('原申请重试暂不可用');
  expect(sent(POST_REQUEST)).toEqual([]);
});

test.each([
  ['}', '', '原退钻申请读取失败'],
  ['买错了', '买错了 ', '原退钻申请无法确认'],
  ['"version":1', '"version":2', '原退钻申请无法确认'],
  [',"result":null', '', '课程退钻记录暂时无法确认'],
])('a record with %s damaged blocks new requests and stays', async (part, damage, sentence) => {
  // `replace` changes the first match only. Without its brace the text can't be parsed; without
  // `result` the field is undefined and not null, so it is checked as a server result and fails.
  const { stored, lastKey, begin } = await begun();
  const text = stored.get(lastKey())!.replace(part, damage);
  stored.set(lastKey(), text);
  await expect(begin()).rejects.toThrow(sentence);
  expect(stored.get(lastKey())).toBe(text);
});

test('the read pointer moves only for a caller who stays, and never holds a key', async () => {
  const { scope, purchase, stored } = await begun();
  const pointer = courseRefundReadPointer(scope);
  const first = await pointer.save(purchase.id, purchase.quoteId, always);
  const size = stored.size;
  // The caller counts as present until the save adds an entry, so it leaves in the middle of the
  // save. The pointer must then still read as the first one.
  await expect(pointer.save(scope.courseId, purchase.id, () => stored.size === size)).rejects.toThrow(
    '页面已变化',
  );
  expect(await pointer.read()).toEqual(first);

  const key = [...stored.keys()].find((name) => name.endsWith(purchase.id))!;
  // Even a null `requestKey` is refused: the mere presence of the field makes the pointer invalid.
  stored.set(key, JSON.stringify({ ...first, requestKey: null }));
  await expect(pointer.read()).rejects.toThrow('原售后查询位置暂时无法确认');
});

async function openPanel({ sandbox, account, token }: Life) {
  const { createRefundPanel } = await import('./panel/createRefundPanel');
  const { androidRefundAdapter } = await import('./androidRefundAdapter');
  const { id, courseId } = sandbox.world.coursePurchases.of(account.id)[0]!;
  const panel = createRefundPanel({
    scope: { accountId: account.id, courseId, token },
    isCurrent: always,
    adapter: () => androidRefundAdapter(token),
    onExecuted: async () => {},
  });
  return { panel, purchaseId: id };
}

test('a refund request survives a crash anywhere', () =>
  surviveCrashes({
    async write(life) {
      const { panel, purchaseId } = await openPanel(life);
      const { pressDialogButton } = await import('../../core/testing/pressDialogButton');
      await panel.prepareRequest(purchaseId);
      // The form stays shut when a request is already waiting, and then there is nothing to
      // submit.
      if (!panel.getSnapshot().isHistoryFormOpen) return;
      panel.setDiamonds('100');
      panel.setReason('买错了');
      // The promise is left open while the dialog is answered; awaiting it here would wait for a
      // press that comes only afterwards.
      const submitting = panel.submit();
      pressDialogButton('提交申请');
      await submitting;
    },
    async restart(life) {
      const { panel } = await openPanel(life);
      await panel.check();
      const { original } = panel.getSnapshot();
      if (!original) return 'nothing';
      // 'done' means that some server result was stored, even one whose status is still pending.
      // 'pending' means that only the request itself was written down.
      return original.result ? 'done' : 'pending';
    },
    // The server refuses a second request while one waits, so count what was tried and not what it took.
    effects: ({ world, sent }) => {
      // Sending the same body again counts once, while a second body with any difference makes 2.
      // If no request is waiting at the server, the effect is 0.
      const keys = new Set(sent(POST_REQUEST).map(({ body }) => JSON.stringify(body)));
      return world.later.waiting.length === 0 ? 0 : keys.size;
    },
  }));
