import { createListeners } from './listeners';
import { onNewPhone } from './newPhone.node';
import type { ColourScheme } from './ports';

type Scheme = 'light' | 'dark';

let system: Scheme = 'light';
let chosen: Scheme | null = null;
const changes = createListeners<void>();

function change(set: () => void): void {
  const before = colourScheme.current();
  set();
  if (colourScheme.current() !== before) changes.emit();
}

export const colourScheme: ColourScheme = {
  current: () => chosen ?? system,
  onChange: (listener) => changes.add(listener),
  override: (scheme) => change(() => (chosen = scheme)),
};

/** The phone's own setting; it shows until the app has chosen. */
export function setSystemColourScheme(scheme: Scheme): void {
  change(() => (system = scheme));
}

onNewPhone(() => setSystemColourScheme('light'));
