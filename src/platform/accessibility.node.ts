import { createListeners } from './listeners';
import { onNewPhone, phoneLog } from './newPhone.node';
import type { Accessibility, AccessibilitySetting } from './ports';

const settings = new Map<AccessibilitySetting, boolean>();
const changes = createListeners<AccessibilitySetting>();

/** What was announced, oldest first. */
export const announcements = phoneLog<string>();

export const accessibility: Accessibility = {
  get: async (setting) => settings.get(setting) ?? false,
  onChange: (setting, listener) =>
    changes.add((changed) => {
      if (changed === setting) listener(settings.get(setting) ?? false);
    }),
  announce: (text) => void announcements.push(text),
};

export function setAccessibility(setting: AccessibilitySetting, on: boolean): void {
  settings.set(setting, on);
  changes.emit(setting);
}

onNewPhone(() => settings.clear());
