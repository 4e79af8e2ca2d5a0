import { setTimeout as pause } from 'node:timers/promises';

import type { Name } from '../scripts/places';
import type { Device } from './device';
import type { Views } from './views/createViews';
import { type Box, withParents } from './views/layOut';
import { isField, isModal, isText, textOf, textProp, type View } from './views/view';

const PATIENCE_MS = 10_000;

export const namesOf = (view: View) =>
  [textProp(view, 'accessibilityLabel'), textProp(view, 'placeholder'), isText(view) ? textOf(view) : '']
    .map((name) => name.replace(/\s+/g, ' ').trim())
    .filter(Boolean);
const isCalled = ({ view }: Box, name: Name) =>
  namesOf(view).some((own) => (typeof name === 'string' ? own === name : name.test(own)));
export const isDisabled = ({ view }: Box) => Object(view.props.accessibilityState).disabled === true;

/** What a member sees and does. Hidden screens, and whatever lies under a modal, don't count. */
export function createHands({ faults, quietFor }: Device, views: Views) {
  function visible(): Box[] {
    const hidden = new Set<Box | undefined>();
    for (const box of views.boxes())
      if (box.view.props.opacity === 0 || hidden.has(box.parent)) hidden.add(box);
    const drawn = views.boxes().filter((box) => !hidden.has(box));
    const modal = drawn.findLast(({ view }) => isModal(view));
    return modal ? drawn.filter((box) => withParents(box).includes(modal)) : drawn;
  }

  /** Gives up at once after a fault, which is the likely reason. */
  async function waitFor(what: string, matches: (box: Box) => boolean): Promise<Box> {
    for (const end = Date.now() + PATIENCE_MS; ; await pause(10)) {
      const found = visible().findLast(matches);
      if (found) return found;
      if (faults.size) throw new Error([...faults].join('\n'));
      if (Date.now() > end) {
        const shown = new Set(visible().flatMap(({ view }) => namesOf(view)));
        throw new Error(`No ${what} on the screen, which shows:\n${[...shown].join('\n').slice(0, 1500)}`);
      }
    }
  }

  /** A window that has just opened takes no touch yet, nor the back button. */
  const isOpening = () =>
    visible().some(
      ({ view, parent }) =>
        view.props.pointerEvents === 'none' && parent?.parent && isModal(parent.parent.view),
    );

  /** Until nothing loads and nothing is drawn any more. A screen that never rests is taken as it is. */
  async function rest(): Promise<void> {
    const end = Date.now() + 3000;
    // Several looks in a row: on a busy machine, time passes without the app having had its turn.
    for (let calm = 0; calm < 4 && Date.now() < end; calm = quietFor() > 15 && !isOpening() ? calm + 1 : 0)
      await pause(10);
  }

  async function reach(name: Name, suits: (box: Box) => boolean): Promise<Box> {
    const find = () => waitFor(`usable '${String(name)}'`, (box) => isCalled(box, name) && suits(box));
    await find();
    await rest();
    return find();
  }

  let time = 0;

  /** React Native's own responder system turns it into a press. Without a short pause it's no double tap. */
  function touch({ view, left, top }: Box, pauseMs = 1000): void {
    time += pauseMs;
    const place = { pageX: left + 1, pageY: top + 1, locationX: 1, locationY: 1 };
    const finger = { ...place, identifier: 0, target: view.tag, timestamp: time };
    views.send(view, 'topTouchStart', { ...finger, touches: [finger], changedTouches: [finger] });
    views.send(view, 'topTouchEnd', { ...finger, touches: [], changedTouches: [finger] });
  }

  function write({ view }: Box, text: string): void {
    views.focus(view);
    views.send(view, 'topChange', { text, eventCount: Number(view.props.mostRecentEventCount ?? 0) + 1 });
  }

  const find = (name: Name) => waitFor(`'${String(name)}'`, (box) => isCalled(box, name));

  return {
    visible,
    rest,
    find,
    shows: (name: Name) => visible().some((box) => isCalled(box, name)),
    /** What scrolls when a member moves it. */
    async pageOf(name: Name): Promise<Box> {
      const page = withParents(await find(name)).find(({ view }) => view.name === 'RCTScrollView');
      if (!page) throw new Error(`'${String(name)}' stands on no page that scrolls.`);
      return page;
    },
    /** By the name of its native class: 'RNCWebView'. */
    findView: (name: string) => waitFor(name, ({ view }) => view.name === name),

    touch,
    write,

    async press(name: Name): Promise<void> {
      touch(await reach(name, (box) => !withParents(box).some(isDisabled)));
      await rest();
    },

    async type(name: Name, text: string): Promise<void> {
      write(await reach(name, (box) => isField(box.view) && box.view.props.editable !== false), text);
      await rest();
    },
  };
}
