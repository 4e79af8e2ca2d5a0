import { expect, test } from 'vitest';

import { readGateNotice, resolveBridgeOrigin } from './gateBridge';
import { createHumanVerificationNonce } from './humanVerificationNonce';
import { parseAndroidHumanVerificationEvent, safeAndroidVerificationFailureCode } from './pageMessages';
import {
  parseAndroidHumanVerificationResult,
  readyNotice,
  tokenNotice,
  validBridgeMessage,
  validBridgeReadyMessage,
} from './verificationGrant';
import { resolveAndroidCapEndpoint, resolveAndroidHumanVerificationRequest } from './verificationRequest';

const ORIGIN = 'https://www.zentrova.example';
const NONCE = '0123456789abcdef0123456789abcdef';
const ADDRESS = `${ORIGIN}/security-verification?platform=android&purpose=sms_login&nonce=${NONCE}`;
const request = resolveAndroidHumanVerificationRequest(ADDRESS, ORIGIN)!;

test('a nonce comes from a UUID, else from random bytes, else there is none', () => {
  const broken = () => {
    throw new Error('no such source');
  };
  const uuid = 'A1B2C3D4-0000-4000-8000-00000000000F';
  expect(createHumanVerificationNonce({ randomUuid: () => uuid, randomBytes: broken })).toBe(
    'a1b2c3d4000040008000' + '00000000000f',
  );
  for (const randomUuid of [broken, () => 'a1b2c3d4-0000-1000-8000-00000000000f']) {
    const randomBytes = (count: number) => new Uint8Array(count).fill(10);
    expect(createHumanVerificationNonce({ randomUuid, randomBytes })).toBe('0a'.repeat(24));
    expect(createHumanVerificationNonce({ randomUuid, randomBytes: broken })).toBe('');
  }
});

test("the page's address names its request, and no other form of it does", () => {
  expect(request).toEqual({ baseOrigin: ORIGIN, baseUrl: ADDRESS, purpose: 'sms_login', nonce: NONCE });
  const refused = [
    [`${ADDRESS}&nonce=${NONCE}`],
    [`${ADDRESS}&x=`],
    [`${ADDRESS}#part`],
    [ADDRESS.replace('=android', '=ios')],
    [ADDRESS.replace('sms_login', 'sms')],
    [ADDRESS.replace(NONCE, NONCE.slice(0, 15))],
    [ADDRESS.replace('/security-', '/Security-')],
    [ADDRESS.replace('https', 'http'), ORIGIN.replace('https', 'http')],
    [ADDRESS.replace('www.', 'user@www.')],
    [ADDRESS.replace('www.', 'api.')],
    ['no address'],
    [ADDRESS, `${ORIGIN}/path`],
    [ADDRESS, `${ORIGIN}/?query=1`],
    [ADDRESS, ''],
  ];
  for (const [address, origin = ORIGIN] of refused) {
    expect(resolveAndroidHumanVerificationRequest(address!, origin), `${address} from ${origin}`).toBeNull();
  }
});

test("the server's configuration may name an endpoint on the page's own origin only", () => {
  const capApiEndpoint = '/captcha/0123456789/';
  const configuration = { required: true, provider: 'cap', capApiEndpoint, other: 1 };
  const expected = { endpoint: `${ORIGIN}/captcha/0123456789/`, siteKey: '0123456789' };
  expect(resolveAndroidCapEndpoint(configuration, request)).toEqual(expected);
  const absolute = { ...configuration, capApiEndpoint: ORIGIN + capApiEndpoint };
  expect(resolveAndroidCapEndpoint(absolute, request)).toEqual(expected);

  const changes = [
    { required: false },
    { provider: 'Cap' },
    { capApiEndpoint: undefined },
    { capApiEndpoint: '/captcha/012345678A/' },
    { capApiEndpoint: '/captcha/0123456789' },
    { capApiEndpoint: '/captcha/0123456789/?a=1' },
    { capApiEndpoint: '/captcha/0123456789/#a' },
    { capApiEndpoint: '//elsewhere.example/captcha/0123456789/' },
    { capApiEndpoint: `${ORIGIN}:8443/captcha/0123456789/` },
    { capApiEndpoint: 'https://user@www.zentrova.example/captcha/0123456789/' },
  ];
  for (const change of changes) {
    const reply = { ...configuration, ...change };
    expect(resolveAndroidCapEndpoint(reply, request), JSON.stringify(change)).toBeNull();
  }
  expect(resolveAndroidCapEndpoint([configuration], request)).toBeNull();
});

const common = { channel: 'ztv-android-human-verification', nonce: NONCE, purpose: 'sms_login' };
const messages = {
  ready: {},
  compute: { requestId: 4096, salt: 's', target: '0f' },
  proof: { ticket: 'ticket-of-16-chr' },
  error: { code: 'solve-failed' },
};
/** Values that a forged message might have in place of a field's own. */
const forged: Record<string, unknown[]> = {
  channel: ['ztv-ios-human-verification', undefined],
  nonce: [NONCE.replace('0', '1'), undefined],
  purpose: ['password_recovery', undefined],
  type: ['Ready', 'toString', undefined],
  requestId: [0, 4097, 1.5, '1', undefined],
  salt: ['', ' s', 's\n', 's'.repeat(513), 5, undefined],
  target: ['', '0F', '0g', '0'.repeat(65), undefined],
  ticket: ['ticket-of-15-ch', 'ticket-of-16-ch ', 'ticket\0-of-16-chr', 'x'.repeat(4097), null, undefined],
  code: ['', 'c'.repeat(81), 7, undefined],
  extra: [null],
};

test.each(Object.entries(messages))(
  'a %s message counts only with every field as it should be',
  (type, own) => {
    const message: Record<string, unknown> = { ...common, type, ...own };
    const read = (value: unknown) => parseAndroidHumanVerificationEvent(JSON.stringify(value), request);
    expect(read(message)).toEqual({ type, ...own });
    for (const field of [...Object.keys(message), 'extra']) {
      for (const value of forged[field]!) {
        expect(read({ ...message, [field]: value }), `${field}: ${JSON.stringify(value)}`).toBeNull();
      }
    }
  },
);

test('text that is no message is none', () => {
  for (const data of ['', 'null', '7', '{', JSON.stringify([{ ...common, type: 'ready' }])]) {
    expect(parseAndroidHumanVerificationEvent(data, request), data).toBeNull();
  }
});

test('only known failure codes are named', () => {
  const codes = ['compute-failed', 'Compute-failed', '', 7];
  expect(codes.map(safeAndroidVerificationFailureCode)).toEqual([
    'compute-failed',
    'unknown',
    'unknown',
    'unknown',
  ]);
});

test("the server's grant is taken whole or not at all", () => {
  const grant = { verificationToken: 't'.repeat(24), expiresInSeconds: 300 };
  const reply = { verified: true, ...grant, other: 1 };
  expect(parseAndroidHumanVerificationResult(reply)).toEqual(grant);
  const changes = [
    { verified: 'true' },
    { verificationToken: 't'.repeat(23) },
    { verificationToken: 't'.repeat(257) },
    { verificationToken: `${'t'.repeat(24)}\nt` },
    { expiresInSeconds: 0 },
    { expiresInSeconds: 301 },
    { expiresInSeconds: 30.5 },
  ];
  for (const change of changes) {
    expect(parseAndroidHumanVerificationResult({ ...reply, ...change }), JSON.stringify(change)).toBeNull();
  }
});

test('a notice is valid for the gate whose page it comes from', () => {
  const grant = { verificationToken: 't'.repeat(24), expiresInSeconds: 300 };
  const ready = JSON.parse(readyNotice('sms_login', NONCE));
  const token = JSON.parse(tokenNotice(grant, 'sms_login', NONCE));
  expect(validBridgeReadyMessage(ready, 'sms_login', NONCE)).toBe(true);
  expect(validBridgeMessage(token, 'sms_login', NONCE)).toBe(true);
  for (const [valid, notice] of [
    [validBridgeReadyMessage, ready],
    [validBridgeMessage, token],
  ] as const) {
    expect(valid(notice, 'password_recovery', NONCE)).toBe(false);
    expect(valid(notice, 'sms_login', 'another')).toBe(false);
    expect(valid({ ...notice, extra: 1 }, 'sms_login', NONCE)).toBe(false);
    expect(valid([notice], 'sms_login', NONCE)).toBe(false);
  }
  expect(validBridgeMessage({ ...token, expiresInSeconds: 301 }, 'sms_login', NONCE)).toBe(false);
  expect(validBridgeMessage({ ...token, verificationToken: 't' }, 'sms_login', NONCE)).toBe(false);
});

test('the gate takes notices of its own page only', () => {
  const gate = { bridgeOrigin: ORIGIN, purpose: 'sms_login', nonce: NONCE };
  const grant = { verificationToken: 't'.repeat(24), expiresInSeconds: 300 };
  const text = tokenNotice(grant, 'sms_login', NONCE);
  const kindOf = (notice: { text?: string; sourceUrl?: string }, change = {}) => {
    const read = readGateNotice({ text, sourceUrl: ADDRESS, ...notice }, { ...gate, ...change });
    return read.kind === 'refused' ? read.message : read.kind;
  };
  expect(kindOf({})).toBe('token');
  expect(kindOf({ text: readyNotice('sms_login', NONCE) })).toBe('ready');
  for (const sourceUrl of ['', ORIGIN, ADDRESS.replace('www.', 'api.'), ADDRESS.replace('www.', 'me@www.')]) {
    expect(kindOf({ sourceUrl }), sourceUrl).toBe('安全验证来源无效');
  }
  expect(kindOf({}, { nonce: '' })).toBe('安全验证来源无效');
  for (const forged of ['', '{}', tokenNotice(grant, 'password_recovery', NONCE)]) {
    expect(kindOf({ text: forged }), forged).toBe('安全验证返回数据无效，请重新验证');
  }
});

test('a build whose web origin is more or less than an https origin verifies nobody', () => {
  expect(resolveBridgeOrigin(ORIGIN)).toBe(ORIGIN);
  for (const origin of ['', 'www.zentrova.example', 'http://x.example', `${ORIGIN}/path`, `${ORIGIN}/?a`]) {
    expect(resolveBridgeOrigin(origin), origin).toBeNull();
  }
});
