/*
 * Drives the app on a simulated phone inside this process. `open` starts the phone, goes to the
 * place and returns the handles of a walk. `look` lists the usable controls, and `tap` and `type`
 * take an index into that last list, so a look has to come first. Faults gather on the phone until
 * `takeErrors` empties them.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';

import { emptyDisk } from '../android-runs/device';
import { isDisabled, namesOf } from '../android-runs/hands';
import { CAUGHT } from '../android-runs/native/reactNative';
import { startPhone } from '../android-runs/phone';
import { type Box, withParents } from '../android-runs/views/layOut';
import { isField, isModal, textOf } from '../android-runs/views/view';
import type { Sandbox } from '../sandbox/sandbox';
import { loadPlaces, type Place } from '../scripts/places';
import { createRoute } from '../src/navigation/routes';
import type { Driver, Held } from './driver';

const isSwitch = ({ view }: Box) => view.name === 'AndroidSwitch';
const isScreen = ({ view }: Box) => view.props.testID === 'scene' || isModal(view);
/**
 * A field or switch counts unless it is explicitly disabled, so a missing prop means usable;
 * anything else needs an `onClick`. A disabled box around it, or one that ignores touches, rules
 * it out.
 */
const isUsable = (box: Box) =>
  (isField(box.view)
    ? box.view.props.editable !== false
    : isSwitch(box)
      ? box.view.props.enabled !== false
      : Boolean(box.view.fiber.memoizedProps?.onClick)) &&
  !withParents(box).some((around) => isDisabled(around) || around.view.props.pointerEvents === 'none');

/**
 * `open` is hoisted and reads `FILES` and `PHOTOS` only when called, by which time the module has
 * finished loading.
 */
export const androidDriver: Driver<Place> = { name: 'android', placesOf: await loadPlaces(), open };

/** Each picker offers those of its types. */
const FILES = ['封面.jpg', '讲义.pdf', '一课.mp4', '录音.m4a'].map((name) => ({ name, content: name }));
const PHOTOS = [{ name: '合影.heic', mimeType: 'image/heic', size: 4_812_331 }];

async function open(sandbox: Sandbox, place: Place): Promise<Held> {
  const { screen, id, as, wechat, stored = {}, picks = FILES } = place;
  const disk = { ...emptyDisk(), vault: new Map(Object.entries(stored)) };
  const given = { sandbox, wechat, picks, photos: PHOTOS, disk };
  let phone = startPhone({ ...given, as });
  await phone.goTo(place);
  let usable: Box[] = [];
  // The bundle's promises are this process's own.
  const rejected = (reason: unknown) =>
    phone.faults.add(String(Reflect.get(Object(reason), 'stack') ?? reason));
  // The listener reads the variable `phone`, so after a restart faults go to the new one. It is
  // process-wide, so `close` must remove this same function.
  process.on('unhandledRejection', rejected);

  return {
    async look() {
      // Lets callbacks that are already due run before the screen is read.
      await nextTurn();
      const isOut = phone.asked.includes('exit');
      const boxes = isOut ? [] : phone.visible();
      const hasBars = boxes.some(({ view }) => view.props.testID === 'tab-plaza');
      // Without the plaza tab nothing counts as a bar; with it, whatever lies outside a scene or
      // modal does.
      const isInBars = (box: Box) => hasBars && !withParents(box).some(isScreen);
      usable = boxes.filter(isUsable);
      return {
        controls: usable.map((box) => ({
          name: (namesOf(box.view)[0] ?? textOf(box.view)).slice(0, 40),
          text: isField(box.view) ? textOf(box.view) : undefined,
          isInBars: isInBars(box),
        })),
        hasWords: boxes.some((box) => namesOf(box.view).length > 0 && !isInBars(box)),
        isCovered: boxes.some(({ view }) => isModal(view)),
        isOut,
      };
    },
    async tap(control) {
      const box = usable[control]!;
      // A switch is sent the opposite of its present value, since it has no touch handler to rely
      // on.
      if (isSwitch(box)) phone.views.send(box.view, 'topChange', { value: !box.view.props.on });
      else phone.touch(box);
    },
    // Cuts the text as the field would: with `maxLength` 5, `abcdefgh` becomes `abcde`. Without a
    // limit, `Infinity` keeps it whole.
    type: async (control, text) =>
      phone.write(usable[control]!, text.slice(0, Number(usable[control]!.view.props.maxLength ?? Infinity))),
    async scroll() {
      // Takes the last scroll view among the visible boxes; with none, scrolling does nothing.
      const list = phone.visible().findLast(({ view }) => view.name === 'RCTScrollView');
      if (list) phone.views.scroll(list.view, Infinity);
    },
    back: () => phone.back(),
    async goAway() {
      await phone.setAppState('background');
      await phone.setAppState('active');
    },
    rest: () => phone.rest(),
    async restart() {
      phone.kill();
      const { faults } = phone;
      // The new phone is given the same `disk`, but no account. Faults not yet taken are carried
      // over, or the restart would lose them.
      phone = startPhone({ ...given, as: null });
      for (const fault of faults) phone.faults.add(fault);
      await phone.rest();
      if (phone.shows('广场')) await phone.open(createRoute(screen, id));
    },
    takeErrors() {
      const faults = [...phone.faults];
      phone.faults.clear();
      return faults.map((text) => ({ text, isCaught: text.startsWith(CAUGHT) }));
    },
    async close() {
      phone.kill();
      process.off('unhandledRejection', rejected);
    },
  };
}
