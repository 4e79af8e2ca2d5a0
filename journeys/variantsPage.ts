// Runs in the page. It changes the look of the running app, so that one visit serves several pictures.
// The app has no door for that, so the settings and the texts' limits are found in React's tree.
import { isRecord } from '../src/core/json';

interface Fiber {
  return: Fiber | null;
  memoizedProps: { maxFontSizeMultiplier?: number; allowFontScaling?: boolean } | null;
  dependencies: { firstContext: UsedContext | null } | null;
}

interface UsedContext {
  memoizedValue: unknown;
  next: UsedContext | null;
}

declare global {
  interface Window {
    restyle(style: string): Promise<void>;
    scaleFonts(scale: number): void;
  }
}

const elements = () => [...document.body.querySelectorAll<HTMLElement>('*')];

function* fibersAround(element: Element): Generator<Fiber> {
  const key = Object.keys(element).find((name) => name.startsWith('__reactFiber$'));
  for (let fiber: Fiber | null = key ? Reflect.get(element, key) : null; fiber; fiber = fiber.return) {
    yield fiber;
  }
}

/** The `update` of Android's store of the look, or that of a provided iOS design. */
function updateIn(context: unknown): unknown {
  if (!isRecord(context)) return null;
  return 'hydrate' in context && 'reload' in context
    ? context.update
    : context.enabled && context.updateAppearance;
}

window.restyle = async (style) => {
  const seen = new Set<Fiber>();
  const updates = new Set<unknown>();
  for (const element of elements()) {
    for (const fiber of fibersAround(element)) {
      if (seen.has(fiber)) break;
      seen.add(fiber);
      for (let used = fiber.dependencies?.firstContext; used; used = used.next) {
        updates.add(updateIn(used.memoizedValue));
      }
    }
  }
  const changes = [...updates].flatMap((update) => (typeof update === 'function' ? [update({ style })] : []));
  if (!changes.length) throw new Error('Nothing on this page reads the settings of the look.');
  await Promise.all(changes);
};

function limitOf(element: Element): number {
  for (const { memoizedProps: props } of fibersAround(element)) {
    if (props?.allowFontScaling === false) return 1;
    if (props?.maxFontSizeMultiplier) return props.maxFontSizeMultiplier;
  }
  return Infinity;
}

/** A browser has no font scale. As on a phone, a text's size and line height grow up to its own limit. */
window.scaleFonts = (scale) => {
  const texts = elements()
    .filter((element) => element.matches('[dir=auto], [dir=auto] span, input, textarea'))
    // The system's symbols are letters only in a browser.
    .filter((element) => !getComputedStyle(element).fontFamily.includes('Symbols'))
    .map((element) => {
      const { fontSize, lineHeight } = getComputedStyle(element);
      return { element, fontSize, lineHeight };
    });
  for (const { element, fontSize, lineHeight } of texts) {
    const factor = Math.min(scale, limitOf(element));
    element.style.fontSize = `${parseFloat(fontSize) * factor}px`;
    if (lineHeight !== 'normal') element.style.lineHeight = `${parseFloat(lineHeight) * factor}px`;
  }
};
