import { createListeners } from './listeners';
import type { ColourScheme } from './ports';

type Scheme = 'light' | 'dark';

let chosen: Scheme | null = null;
const changes = createListeners<void>();
const systemIsDark = () => matchMedia('(prefers-color-scheme: dark)');

export const colourScheme: ColourScheme = {
  current: () => chosen ?? (systemIsDark().matches ? 'dark' : 'light'),
  onChange(listener) {
    const system = systemIsDark();
    const report = () => {
      if (!chosen) listener();
    };
    system.addEventListener('change', report);
    const stop = changes.add(() => listener());
    return () => {
      system.removeEventListener('change', report);
      stop();
    };
  },
  override(scheme) {
    const changed = scheme !== colourScheme.current();
    chosen = scheme;
    // Scroll bars and the browser's own fields follow.
    document.documentElement.style.colorScheme = scheme;
    if (changed) changes.emit();
  },
};
