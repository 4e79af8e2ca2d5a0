import { beforeEach, describe, expect, test } from 'vitest';

import { PRODUCTION_API_BASE } from '../../core/settings';
import type {
  Accessibility,
  AppLifecycle,
  AppState,
  BackButton,
  Clipboard,
  ColourScheme,
  DeviceCrypto,
  DocumentPicker,
  Files,
  Http,
  ImagePicker,
  Links,
  NativeModules,
  Push,
  SecureStore,
  ShareSheet,
  Uploads,
} from '../ports';

export interface Phone {
  secureStore: SecureStore;
  http: Http;
  deviceCrypto: DeviceCrypto;
  appLifecycle: AppLifecycle;
  backButton: BackButton;
  links: Links;
  accessibility: Accessibility;
  colourScheme: ColourScheme;
  nativeModules: NativeModules;
  push: Push;
  files: Files;
  uploads: Uploads;
  documentPicker: DocumentPicker;
  imagePicker: ImagePicker;
  shareSheet: ShareSheet;
  clipboard: Clipboard;
  /** What one scene leaves for the next. */
  // oxlint-disable-next-line typescript/no-explicit-any -- Each contract keeps things of its own here.
  memo: Record<string, any>;
}

/** Runs a scene where the phone's services live, maybe in another process: it may use nothing from outside. */
export type Run = <Result, Given = undefined>(
  scene: (phone: Phone, given: Given) => Result | Promise<Result>,
  given?: Given,
) => Promise<Result>;

export type Make<Rig> = () => Promise<{ run: Run } & Rig>;

export function describeSecureStore(
  name: string,
  make: Make<{ restart: () => Promise<void>; spoil: (key: string) => Promise<void> }>,
): void {
  describe(`secure store: ${name}`, () => {
    let rig: Awaited<ReturnType<typeof make>>;
    beforeEach(async () => {
      rig = await make();
    });

    test('keeps any text under any key until it is removed, also when the app is killed', async () => {
      const values = {
        'plain.key_1-2': '',
        '50% 键/😀': '\uFEFF\u0000"行"\r\n😀',
        'hex.0025': 'not the one above',
        [`long_${'k'.repeat(600)}`]: '界a'.repeat(250_000),
      };
      const read = () =>
        rig.run(
          async ({ secureStore }, keys) => Promise.all(keys.map((key) => secureStore.read(key))),
          Object.keys(values),
        );
      expect(await read()).toEqual([null, null, null, null]);
      await rig.run(async ({ secureStore }, entries) => {
        for (const [key, value] of entries) {
          await secureStore.write(key, 'earlier');
          await secureStore.write(key, value, 'whenUnlockedThisDeviceOnly');
        }
      }, Object.entries(values));
      await rig.restart();
      expect(await read()).toEqual(Object.values(values));

      await rig.run(async ({ secureStore }, keys) => {
        for (const key of [...keys, 'never written']) await secureStore.remove(key);
      }, Object.keys(values));
      await rig.restart();
      expect(await read()).toEqual([null, null, null, null]);
    });

    test('does what it is asked for one key in that order', async () => {
      const seen = await rig.run(({ secureStore }) =>
        Promise.all([
          secureStore.write('draft', 'x'.repeat(500_000)),
          secureStore.write('draft', 'short'),
          secureStore.read('draft'),
          secureStore.remove('draft'),
          secureStore.read('draft'),
        ]),
      );
      expect(seen).toEqual([undefined, undefined, 'short', undefined, null]);
    });

    test('refuses a value that can no longer be read, until it is written anew or removed', async () => {
      const read = () =>
        rig.run(({ secureStore }) =>
          secureStore.read('journal').then(
            (value) => ({ value }),
            () => 'refused',
          ),
        );
      await rig.run(({ secureStore }) => secureStore.write('journal', 'paid'));
      await rig.spoil('journal');
      expect(await read()).toBe('refused');
      await rig.restart();
      expect(await read()).toBe('refused');
      await rig.run(({ secureStore }) => secureStore.write('journal', 'new'));
      expect(await read()).toEqual({ value: 'new' });
      await rig.spoil('journal');
      await rig.run(({ secureStore }) => secureStore.remove('journal'));
      expect(await read()).toEqual({ value: null });
    });
  });
}

const api = new URL(PRODUCTION_API_BASE).origin;

/** The server of the HTTP contract. */
export async function answerContract(request: Request): Promise<Response> {
  const { pathname } = new URL(request.url);
  if (pathname === '/away') return new Response(null, { status: 302, headers: { location: `${api}/echo` } });
  if (pathname === '/broken') throw new Error('The connection breaks.');
  if (pathname === '/silent')
    await new Promise((resolve) => request.signal.addEventListener('abort', resolve));
  const { method, headers } = request;
  const sent = ['authorization', 'content-type', 'cookie'].map((name) => headers.get(name));
  return Response.json(
    { method, sent, bytes: [...new Uint8Array(await request.arrayBuffer())] },
    { status: 409 },
  );
}

export function describeHttp(name: string, make: Make<object>): void {
  describe(`HTTP: ${name}`, () => {
    test('sends what it is given and takes any status for an answer', async () => {
      const { run } = await make();
      const replies = await run(async ({ http }, url) => {
        const put = {
          method: 'PUT',
          headers: { 'content-type': 'image/png' },
          body: new Uint8Array([0, 255]),
        };
        const first = await http.fetch(url, put);
        const second = await http.fetch(url, { cache: 'no-store', headers: { authorization: 'Bearer t' } });
        const chunk = await second.body?.getReader().read();
        return {
          put: [first.status, first.ok, first.url, first.redirected, first.headers.get('content-type')],
          putSeen: await first.json(),
          getSeen: JSON.parse(new TextDecoder().decode(chunk?.value)) as unknown,
        };
      }, `${api}/echo?q=1`);
      expect(replies).toEqual({
        put: [409, false, `${api}/echo?q=1`, false, 'application/json'],
        putSeen: { method: 'PUT', sent: [null, 'image/png', null], bytes: [0, 255] },
        getSeen: { method: 'GET', sent: ['Bearer t', null, null], bytes: [] },
      });
    });

    test('refuses when the connection breaks, at a redirect that is not wanted and when aborted', async () => {
      const { run } = await make();
      const outcomes = await run(async ({ http }, origin) => {
        const abort = new AbortController();
        const calls = [
          http.fetch(`${origin}/broken`),
          http.fetch(`${origin}/away`, { redirect: 'error' }),
          http.fetch(`${origin}/silent`, { signal: abort.signal }),
        ];
        setTimeout(() => abort.abort(), 50);
        const settled = await Promise.allSettled(calls);
        return settled.map(({ status }) => status);
      }, api);
      expect(outcomes).toEqual(['rejected', 'rejected', 'rejected']);
    });
  });
}

export function describeDeviceCrypto(name: string, make: Make<object>): void {
  test(`digests, UUIDs and random bytes: ${name}`, async () => {
    const { run } = await make();
    const made = await run(async ({ deviceCrypto }) => {
      const hex = (bytes: Uint8Array) =>
        Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
      // A view into a larger buffer: only its own bytes count.
      const abc = new TextEncoder().encode('xabcx').subarray(1, 4);
      return {
        digests: [
          hex(await deviceCrypto.digest('SHA-1', abc)),
          hex(await deviceCrypto.digest('SHA-256', abc)),
        ],
        uuids: [deviceCrypto.randomUuid(), deviceCrypto.randomUuid()],
        random: [hex(deviceCrypto.randomBytes(24)), hex(deviceCrypto.randomBytes(24))],
      };
    });
    expect(made.digests).toEqual([
      'a9993e364706816aba3e25717850c26c9cd0d89d',
      'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
    ]);
    for (const uuid of made.uuids) {
      expect(uuid).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
    }
    for (const bytes of made.random) expect(bytes).toHaveLength(48);
    expect(new Set([...made.uuids, ...made.random]).size).toBe(4);
  });
}

export function describeAppLifecycle(
  name: string,
  make: Make<{ setAppState: (state: AppState) => Promise<void> }>,
): void {
  test(`app state: ${name}`, async () => {
    const { run, setAppState } = await make();
    await run(({ appLifecycle, memo }) => {
      memo.heard = [];
      memo.stop = appLifecycle.onState((state) => memo.heard.push(state));
    });
    const states = [];
    for (const state of ['background', 'inactive', 'active'] as const) {
      await setAppState(state);
      states.push(await run(({ appLifecycle }) => appLifecycle.state()));
    }
    await run(({ memo }) => memo.stop());
    await setAppState('background');
    expect(states).toEqual(['background', 'inactive', 'active']);
    expect(await run(({ memo }) => memo.heard)).toEqual(states);
  });
}

/** `pressBack` answers whether the app is still there. */
export function describeBackButton(name: string, make: Make<{ pressBack: () => Promise<boolean> }>): void {
  test(`back button: ${name}`, async () => {
    const { run, pressBack } = await make();
    await run(({ backButton, memo }) => {
      memo.asked = [];
      const listen = (who: string, handles: boolean) =>
        backButton.onPress(() => {
          memo.asked.push(who);
          return handles;
        });
      memo.leave = {
        shell: listen('shell', true),
        screen: listen('screen', true),
        idle: listen('idle', false),
      };
    });
    const asked = () => run(({ memo }) => memo.asked.splice(0));
    const leave = (who: string) => run(({ memo }, name) => memo.leave[name](), who);

    expect([await pressBack(), await asked()]).toEqual([true, ['idle', 'screen']]);
    await leave('screen');
    expect([await pressBack(), await asked()]).toEqual([true, ['idle', 'shell']]);
    await leave('shell');
    expect(await pressBack()).toBe(false);
  });
}

export function describeLinks(
  name: string,
  make: Make<{ receiveUrl: (url: string) => Promise<void>; opened: () => Promise<string[]> }>,
): void {
  test(`links: ${name}`, async () => {
    const { run, receiveUrl, opened } = await make();
    const address = `${api}/legal`;
    const outcome = await run(async ({ links, memo }, url) => {
      memo.heard = [];
      links.onUrl((incoming) => memo.heard.push(incoming));
      const opens = [await links.canOpen(url), await links.canOpen('no-such-app:')];
      await links.open(url);
      return [...opens, await links.open('no-such-app:').catch(() => 'refused')];
    }, address);
    expect(outcome).toEqual([true, false, 'refused']);
    expect(await opened()).toEqual([address]);
    await receiveUrl('zentrova://plaza');
    expect(await run(({ memo }) => memo.heard)).toEqual(['zentrova://plaza']);
  });
}

export function describeLook(
  name: string,
  make: Make<{
    setSystemColourScheme: (scheme: 'light' | 'dark') => Promise<void>;
    setReduceMotion: (on: boolean) => Promise<void>;
    announced: () => Promise<string | undefined>;
  }>,
): void {
  test(`accessibility and colour scheme: ${name}`, async () => {
    const { run, setSystemColourScheme, setReduceMotion, announced } = await make();
    await setSystemColourScheme('light');
    await run(({ accessibility, colourScheme, memo }) => {
      memo.heard = [];
      accessibility.onChange('reduceMotion', (on) => memo.heard.push(on));
      colourScheme.onChange(() => memo.heard.push(colourScheme.current()));
      accessibility.announce('已保存');
    });
    const heard = () => run(({ memo }) => memo.heard);
    await setReduceMotion(true);
    await expect.poll(heard).toEqual([true]);
    await setSystemColourScheme('dark');
    await expect.poll(heard).toEqual([true, 'dark']);
    const after = await run(async ({ accessibility, colourScheme }) => {
      colourScheme.override('light');
      colourScheme.override('light');
      return [
        await accessibility.get('reduceMotion'),
        await accessibility.get('highContrast'),
        colourScheme.current(),
      ];
    });
    expect(after).toEqual([true, false, 'light']);
    expect(await heard()).toEqual([true, 'dark', 'light']);
    expect(await announced()).toBe('已保存');
  });
}

/** Events of the app's native modules and taps on notifications come in the same way. */
export function describeSignals(
  name: string,
  make: Make<{
    emitNativeEvent: (event: string, payload: unknown) => Promise<void>;
    tapNotification: (data: Record<string, unknown>) => Promise<void>;
  }>,
): void {
  test(`native events and notification taps: ${name}`, async () => {
    const { run, emitNativeEvent, tapNotification } = await make();
    const tap = { screen: 'postDetail', entityId: 'P' };
    const signal = async () => {
      await emitNativeEvent('ztvWechatReturn', -2);
      await emitNativeEvent('another', 1);
      await tapNotification(tap);
    };
    const absent = await run(({ nativeModules, push, memo }) => {
      memo.heard = [];
      const hear = (value: unknown) => memo.heard.push(value);
      memo.stops = [nativeModules.onEvent('ztvWechatReturn', hear), push.onTap(hear)];
      return nativeModules.find('ZtvWechatAppPay');
    });
    expect(absent).toBeNull();
    await signal();
    await run(({ memo }) => memo.stops.forEach((stop: () => void) => stop()));
    await signal();
    expect(await run(({ memo }) => memo.heard)).toEqual([-2, tap]);
  });
}
