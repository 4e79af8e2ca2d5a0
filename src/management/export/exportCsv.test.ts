import { randomUUID } from 'node:crypto';

import { parse } from 'csv-parse/sync';
import { expect, test } from 'vitest';

import { testReader } from '../../core/testing/replies';
import { exportCsv } from './exportCsv';
import type { DataExportKind } from './exportTarget';

const id = randomUUID();
const at = '2026-05-01T08:00:00+08:00';
const wechat = { wechatMiniBound: true, wechatMiniOpenIds: ['o1', 'o2'] };
const ROWS = {
  members: {
    userId: id,
    nickname: '小满',
    phoneCountryCode: '+86',
    phone: '138',
    role: 'creator',
    joinedAt: at,
    expiresAt: null,
    status: 'left',
    ...wechat,
  },
  registrations: {
    registrationId: id,
    attendeeName: '小满',
    attendeePhone: '138',
    ticketName: '早鸟',
    status: 'new',
    amountMinor: 12_305,
    formAnswers: { 忌口: '香菜', 2: '二' },
    checkedInAt: null,
    createdAt: at,
    ...wechat,
  },
  learners: {
    userId: id,
    publicId: 'ZTV1',
    nickname: '小满',
    accessStatus: 'blocked',
    entitlementSources: ['trial', 'community_benefit'],
    entitlementStartsAt: at,
    entitlementExpiresAt: null,
    completedLessons: 1,
    lessonCount: 8,
    progressPercent: 12.5,
    accumulatedSeconds: 60,
    lastLearnedAt: null,
    suspiciousEventCount: 0,
    blockReason: null,
    ...wechat,
  },
};
const many = (kind: DataExportKind, length: number, change = {}) =>
  Array.from({ length }, () => ({ ...ROWS[kind], userId: randomUUID(), ...change }));

test.each<[DataExportKind, string, string]>([
  [
    'members',
    '"用户ID","昵称","国家码","手机号","身份","加入时间","到期时间","状态","微信小程序已绑定","OpenID"',
    `"${id}","小满","'+86","138","讲师","${at}","","已退出","是","o1 | o2"`,
  ],
  [
    'registrations',
    '"报名ID","姓名","手机号","微信OpenID","票种","状态","实付金额(元)","签到时间","报名时间","附加表单"',
    `"${id}","小满","138","o1 | o2","早鸟","状态待确认","123.05","","${at}","{""2"":""二"",""忌口"":""香菜""}"`,
  ],
  [
    'learners',
    '"Zentrova通行证","昵称","学员状态","权益来源","权益开始时间","权益有效期至","完成课时","课程课时","学习进度","累计学习秒数","最近学习时间","异常次数","暂停原因","微信OpenID"',
    `"ZTV1","小满","已暂停学习","试学 | 社群附赠","${at}","长期有效","1","8","12.5%","60","未开始","0","","o1 | o2"`,
  ],
])('the file of %s', async (kind, header, line) => {
  const { csv, count } = await exportCsv(kind, [ROWS[kind]]);
  expect([csv.join(''), count]).toEqual([`\uFEFF${header}\r\n${line}`, 1]);
});

test('a CSV reader gets every cell back, and none that a spreadsheet would run', async () => {
  const plain = ['a,b', '她说"好"', '"', '一\r\n二\n三\r', '👩‍👩‍👧🎉', '', ' 空格 ', '1+1=2', '",=1'];
  const formulas = ['=1+1', '+86', '-2', '@SUM(A1)', '  =1', '\t\r\n=1', '\u3000\u00A0\uFEFF@a', '\0\x7F-1'];
  const rows = [...plain, ...formulas].flatMap((nickname) => many('members', 1, { nickname }));
  const lines: string[][] = parse(Buffer.from((await exportCsv('members', rows)).csv.join('')), {
    bom: true,
  });
  expect(lines.slice(1).map((cells) => cells[1])).toEqual([...plain, ...formulas.map((text) => `'${text}`)]);
  expect(lines.flat().filter((cell) => /^[\s\p{Cc}]*[=+@-]/u.test(cell))).toEqual([]);
});

const INCOMPLETE = '导出资料不完整，请稍后重试';

test.each<[DataExportKind, object[], string]>([
  ['members', [ROWS.members, ROWS.members], INCOMPLETE],
  ['members', many('members', 1, { wechatMiniOpenIds: [] }), INCOMPLETE],
  ['members', many('members', 1, { expiresAt: '' }), INCOMPLETE],
  ['members', many('members', 1, { userId: '7' }), '内容标识无效，请重新进入'],
  ['registrations', many('registrations', 1, { formAnswers: { a: 1 } }), INCOMPLETE],
  ['learners', many('learners', 1, { completedLessons: 9 }), INCOMPLETE],
  ['learners', many('learners', 1, { progressPercent: 100.5 }), INCOMPLETE],
  ['learners', many('learners', 20_001), INCOMPLETE],
  [
    'learners',
    many('learners', 21, { nickname: '长'.repeat(200_000) }),
    '资料较多，暂时无法在手机导出，请使用网页版',
  ],
])('one bad thing refuses all %s (%#)', async (kind, rows, sentence) => {
  await expect(exportCsv(kind, rows)).rejects.toThrow(sentence);
});

test('the longest list of learners is taken', async () => {
  expect((await exportCsv('learners', many('learners', 20_000))).count).toBe(20_000);
});

for (const kind of ['members', 'registrations', 'learners'] as const) {
  testReader(`an export of ${kind}`, (reply) => exportCsv(kind, reply), [ROWS[kind]]);
}
