/*
 * Runs one test twice. Each run first expects the state of a fresh phone and then leaves all of it
 * changed, so the second passes only if everything was reset in between.
 */
import { expect, test } from 'vitest';

import { appLifecycle, setAppState } from './appLifecycle.node';
import { dialogs, openDialog } from './dialogs';
import { imagePicker, setPhotoPermission } from './imagePicker.node';
import { links, openedUrls } from './links.node';
import { secureStore } from './secureStore';
import { untilRestart } from './untilRestart';

const blockedKeys = untilRestart(new Set<string>());

test.each(['first', 'second'])('the %s of two untidy tests finds a new phone', async () => {
  expect({
    stored: await secureStore.read('key'),
    photos: await imagePicker.requestPermission(),
    state: appLifecycle.state(),
    dialog: openDialog(),
    openedUrls,
    blocked: blockedKeys.size,
  }).toEqual({ stored: null, photos: true, state: 'active', dialog: null, openedUrls: [], blocked: 0 });

  // From here on each line spoils one of the values expected above. The dialog isn't awaited,
  // since it's meant to stay open.
  await secureStore.write('key', 'value');
  setPhotoPermission(false);
  setAppState('background');
  void dialogs.show({ title: '提示', message: '', buttons: [], dismissible: true });
  await links.open('https://example.com');
  blockedKeys.add('key');
});
