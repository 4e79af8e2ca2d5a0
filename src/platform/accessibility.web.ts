import type { Accessibility, AccessibilitySetting } from './ports';

const queries: Record<AccessibilitySetting, string> = {
  reduceMotion: '(prefers-reduced-motion: reduce)',
  reduceTransparency: '(prefers-reduced-transparency: reduce)',
  highContrast: '(prefers-contrast: more)',
};

export const accessibility: Accessibility = {
  get: async (setting) => matchMedia(queries[setting]).matches,
  onChange(setting, listener) {
    const query = matchMedia(queries[setting]);
    const report = () => listener(query.matches);
    query.addEventListener('change', report);
    return () => query.removeEventListener('change', report);
  },
  announce(text) {
    // A screen reader speaks what changes in the region, so the same text twice needs a new element.
    const line = document.createElement('div');
    line.textContent = text;
    region().replaceChildren(line);
  },
};

function region(): Element {
  const found = document.querySelector('#announcements');
  if (found) return found;
  const made = document.createElement('div');
  made.id = 'announcements';
  made.ariaLive = 'polite';
  made.style.cssText = 'position:absolute;width:1px;height:1px;overflow:hidden;clip-path:inset(50%)';
  return document.body.appendChild(made);
}
