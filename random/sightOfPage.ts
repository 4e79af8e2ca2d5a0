import type { Sight } from './driver';

declare global {
  interface Window {
    /** The elements behind the controls of the last sight. */
    usable?: HTMLElement[];
  }
}

/** Runs in the page, and so can use nothing from outside itself. */
export function sightOfPage(isStage: boolean): Sight {
  if (location.pathname === '/sandbox/home')
    return { controls: [], hasWords: false, isCovered: false, isOut: true };
  const shown = (selector: string, within: ParentNode = document) =>
    [...within.querySelectorAll<HTMLElement>(selector)].filter(
      (element) =>
        element.checkVisibility({ visibilityProperty: true }) && !element.closest('[aria-hidden=true]'),
    );
  const nameOf = (element: HTMLElement) =>
    (element.ariaLabel ?? element.getAttribute('placeholder') ?? element.textContent).trim();

  const modal = shown('body > :not(#root) [aria-modal=true]').at(-1);
  const scenes = shown('[data-testid=scene]');
  const hasBars = !modal && (scenes.length > 0 || shown('[data-testid=tab-plaza]').length > 0);
  const screens = hasBars ? scenes : [modal ?? document.body];
  window.usable = shown('button, input, textarea, [tabindex="0"], [role=tab]', modal).filter(
    (element) =>
      !element.closest('[aria-disabled=true], :disabled, [readonly], [type=file]') && nameOf(element),
  );
  const controls = window.usable.map((element) => ({
    name: nameOf(element).slice(0, 40),
    text:
      (element instanceof HTMLInputElement && element.type !== 'checkbox') ||
      element instanceof HTMLTextAreaElement
        ? element.value
        : undefined,
    isInBars: !screens.some((screen) => screen.contains(element)),
  }));
  const isAtRoot = shown('[aria-label$=" back"]').length === 0;
  return {
    controls,
    hasWords: screens.some(
      (screen) => screen.innerText.trim() !== '' || shown('[aria-label]', screen).length > 0,
    ),
    isCovered: modal !== undefined,
    // An iPhone has no back button that closes the app: there the way ends at a tab, or at the sign-in.
    isOut: isStage && !modal && isAtRoot && shown('[data-testid=tab-plaza], [data-testid^=auth-]').length > 0,
  };
}
