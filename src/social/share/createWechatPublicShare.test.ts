import { expect, test } from 'vitest';

import {
  createWechatPublicShare,
  idleShare,
  publicShareUnavailable,
  type ShareState,
} from './createWechatPublicShare';
import type { WechatShareRequest } from './wechatSharePort';

const card = {
  title: '慢读一首诗',
  description: 'Zentrova公开课程',
  url: 'https://www.example.com/courses/1',
};
const ready = {
  ready: true,
  callbackVerified: true,
  installed: true,
  sessionSupported: true,
  timelineSupported: true,
  binding: {
    packageName: 'com.zentrova.community',
    appId: 'wx0123456789abcdef',
    certificateSha256: 'AB'.repeat(32),
    wechatSignatureMd5: 'ab'.repeat(16),
  },
};
const settled = () => new Promise((resolve) => setTimeout(resolve));

function openSheet() {
  const sheet = {
    report: ready as object,
    card: card as typeof card | null,
    accepted: true,
    sent: [] as WechatShareRequest[],
    cleared: [] as string[],
    state: idleShare as ShareState,
    now: 0,
    timers: [] as { at: number; callback: () => void }[],
    receive: (_: unknown): void => undefined,
    /** Lets the time go by, and what is due happen. */
    wait(ms: number) {
      sheet.now += ms;
      const due = sheet.timers.filter(({ at }) => at <= sheet.now);
      sheet.timers = sheet.timers.filter(({ at }) => at > sheet.now);
      due.forEach(({ callback }) => callback());
    },
  };
  const share = createWechatPublicShare({
    port: {
      inspect: async () => sheet.report,
      send: async (request) => {
        sheet.sent.push(request);
        return { accepted: sheet.accepted, transaction: request.transaction };
      },
      clear: async (transaction) => {
        sheet.cleared.push(transaction);
        throw new Error('gone');
      },
      subscribe: (listener) => {
        sheet.receive = listener;
        return () => (sheet.receive = () => undefined);
      },
    },
    loadCard: async () => sheet.card,
    newTransaction: () => crypto.randomUUID(),
    isCurrent: () => true,
    onChange: (state) => (sheet.state = state),
    now: () => sheet.now,
    schedule: (callback, ms) => {
      const timer = { at: sheet.now + ms, callback };
      sheet.timers.push(timer);
      return () => (sheet.timers = sheet.timers.filter((other) => other !== timer));
    },
  });
  return { sheet, share };
}

test('the card goes to WeChat once, whose answer ends the share', async () => {
  const { sheet, share } = openSheet();
  void share.send('session');
  void share.send('timeline');
  expect(sheet.state.message).toBe('正在准备微信分享…');
  await settled();
  expect(sheet.state).toEqual({ phase: 'waiting', message: '已请求打开微信，等待微信返回；不代表已发送。' });
  expect(sheet.sent).toEqual([{ ...card, scene: 'session', transaction: expect.any(String) }]);

  const { transaction } = sheet.sent[0]!;
  sheet.receive({ transaction, scene: 'timeline', code: 0 });
  sheet.receive({ transaction: crypto.randomUUID(), scene: 'session', code: 0 });
  expect(sheet.state.phase).toBe('waiting');
  sheet.receive({ transaction, scene: 'session', code: -2 });
  expect(sheet.state).toEqual({ phase: 'cancelled', message: '已取消微信分享。' });
  expect(sheet.cleared).toEqual([transaction]);
  expect(sheet.timers).toEqual([]);

  await share.send('timeline');
  sheet.receive({ transaction: sheet.sent[1]!.transaction, scene: 'timeline', code: 0 });
  expect(sheet.state.phase).toBe('returned');
});

test.each([
  ['no WeChat', { report: { ...ready, installed: false } }, '未安装微信，无法分享到微信。'],
  [
    'no moments',
    { report: { ...ready, timelineSupported: false } },
    '当前微信版本不支持此分享方式，请更新微信后重试。',
  ],
  ['a foreign signature', { report: { ...ready, binding: {} } }, '微信分享暂不可用，请稍后再试。'],
  ['nothing public', { card: null }, publicShareUnavailable],
  ['no acknowledgement', { accepted: false }, '微信未能打开分享，请稍后重试；不会转用系统分享。'],
])('with %s the member reads why', async (_, change, message) => {
  const { sheet, share } = openSheet();
  Object.assign(sheet, change);
  await share.send('timeline');
  expect(sheet.state.message).toBe(message);
  expect(sheet.timers).toEqual([]);
});

test('an answer that comes too late, or never, is a time-out', async () => {
  const { sheet, share } = openSheet();
  await share.send('session');
  sheet.now += 120_000;
  sheet.receive({ ...sheet.sent[0], code: 0 });
  expect(sheet.state.phase).toBe('timeout');
  await share.send('session');
  sheet.wait(120_000);
  expect(sheet.state).toEqual({
    phase: 'timeout',
    message: '还没收到微信的确认，请回到微信查看；不会自动重发。',
  });
});

test('a preparation that takes too long sends nothing later', async () => {
  const { sheet, share } = openSheet();
  const sending = share.send('session');
  sheet.wait(15_000);
  expect(sheet.state).toEqual({ phase: 'timeout', message: '分享准备超时，请稍后重试；不会自动发送。' });
  await sending;
  expect(sheet.sent).toEqual([]);
});

test('closing the sheet takes the share back and ends its timers', async () => {
  const { sheet, share } = openSheet();
  await share.send('session');
  const { state, sent } = sheet;
  share.dispose();
  expect([sheet.cleared, sheet.timers]).toEqual([[sent[0]!.transaction], []]);
  sheet.receive({ ...sent[0], code: 0 });
  expect(sheet.state).toBe(state);
});
