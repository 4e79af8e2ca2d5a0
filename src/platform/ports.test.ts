import { vi } from 'vitest';

import { announcements, setAccessibility } from './accessibility.node';
import { setAppState } from './appLifecycle.node';
import { pressBack } from './backButton.node';
import { copiedTexts, setClipboardAllowed } from './clipboard.node';
import { setSystemColourScheme } from './colourScheme.node';
import { willPickFiles } from './documentPicker.node';
import { setHttpTransport } from './http.node';
import { willPickPictures } from './imagePicker.node';
import { openedUrls, receiveUrl, setCanOpen } from './links.node';
import { emitNativeEvent } from './nativeModules.web';
import { tapNotification } from './push.node';
import { createMemoryStore, setSecureStore, type StoredValues } from './secureStore.node';
import { sharedContents, willShare } from './shareSheet.node';
import { describeFiles, describePickers, describeSharing, describeUploads } from './testing/fileContracts';
import {
  answerContract,
  describeAppLifecycle,
  describeBackButton,
  describeDeviceCrypto,
  describeHttp,
  describeLinks,
  describeLook,
  describeSecureStore,
  describeSignals,
  type Run,
} from './testing/portContracts';
import { phone } from './testing/phone';
import { createVaultStore } from './vaultStore';

const run: Run = async (scene, given) => scene(phone, given as never);

describeSecureStore('in memory', async () => {
  const values: StoredValues = new Map();
  const restart = async () => setSecureStore(createMemoryStore(values));
  await restart();
  return { run, restart, spoil: async (key) => void values.set(key, null) };
});

describeSecureStore('on the phone', async () => {
  const vault = new Map<string, string>();
  const names = new Set<string>();
  const start = () =>
    createVaultStore(
      {
        read: async (name) => vault.get(name) ?? null,
        write: async (name, value) => void vault.set(name, value),
        remove: async (name) => void vault.delete(name),
      },
      {
        has: async (name) => names.has(name),
        add: async (name) => void names.add(name),
        remove: async (name) => void names.delete(name),
      },
    );
  const restart = async () => setSecureStore(start());
  await restart();
  return { run, restart, spoil: async (key) => void vault.delete(key) };
});

describeHttp('in this process', async () => {
  setHttpTransport(answerContract);
  return { run };
});

describeFiles('in a temporary directory', async () => {
  let life = phone;
  return {
    run: async (scene, given) => scene(life, given as never),
    async restart() {
      vi.resetModules();
      life = (await import('./testing/phone')).phone;
    },
  };
});

describePickers('steered', async () => ({ run, willPickFiles, willPickPictures }));

describeUploads('in this process', async () => ({ run, receiveBy: setHttpTransport }));

describeSharing('steered', async () => ({
  run,
  willShare: async (outcome) => willShare(outcome),
  shared: async () =>
    sharedContents.map((content) => ('message' in content ? content.message : content.fileText)),
  copied: async () => copiedTexts.at(-1),
  forbidCopying: async () => setClipboardAllowed(false),
}));

describeDeviceCrypto('in Node', async () => ({ run }));

describeAppLifecycle('steered', async () => ({ run, setAppState: async (state) => setAppState(state) }));

describeBackButton('steered', async () => ({ run, pressBack: async () => pressBack() }));

describeLinks('steered', async () => {
  setCanOpen((url) => url.startsWith('https:'));
  return { run, receiveUrl: async (url) => receiveUrl(url), opened: async () => openedUrls };
});

describeLook('steered', async () => ({
  run,
  setSystemColourScheme: async (scheme) => setSystemColourScheme(scheme),
  setReduceMotion: async (on) => setAccessibility('reduceMotion', on),
  announced: async () => announcements.at(-1),
}));

describeSignals('steered', async () => ({
  run,
  emitNativeEvent: async (event, payload) => emitNativeEvent(event, payload),
  tapNotification: async (data) => tapNotification(data),
}));
