import { setAppStore } from './appStore.web';
import { onNewPhone } from './newPhone.node';
import { noAppStore } from './noAppStore';

export { appStore, setAppStore } from './appStore.web';

onNewPhone(() => setAppStore(noAppStore));
