import type { CaptureGuard } from './ports';

const keys = new Set<string>();
let showStandIn: ((isHeld: boolean) => void) | null = null;

/** A page can't prevent capture, so it refuses unless the sandbox's stand-in is there. */
export const captureGuard: CaptureGuard = {
  async prevent(key) {
    if (!showStandIn) throw new Error("A page can't prevent its capture.");
    keys.add(key);
    showStandIn(true);
  },
  async allow(key) {
    keys.delete(key);
    showStandIn?.(keys.size > 0);
  },
};

/** Lets the browser phone show protected screens. It protects nothing, and says so for as long as one shows. */
export function installCaptureStandIn(): void {
  const note = document.createElement('p');
  note.role = 'status';
  note.textContent = '沙盒替身：浏览器无法阻止截屏，手机上会阻止';
  note.style.cssText =
    'position:fixed;inset:0 0 auto;z-index:99999;margin:0;pointer-events:none;text-align:center;' +
    'background:#ffe6aa;color:#172127;font:11px/16px Roboto,sans-serif';
  showStandIn = (isHeld) => (isHeld ? document.body.append(note) : note.remove());
}
