import { beforeEach, expect, test } from 'vitest';

import { createScrollMemory, type ScrollMemory } from './scrollMemory';

// A list 600 high that scrolls where it's sent, as far as its content goes, and reports it when asked to.
let offsets: Map<string, number>;
let sent: number[];
let frames: (() => void)[];
let memory: ScrollMemory;
const nextFrame = () => frames.splice(0).forEach((callback) => callback());

function openList(key = 'feed', ready = true): void {
  memory = createScrollMemory({
    attached: () => true,
    scrollTo: (offset) => sent.push(offset),
    onNextFrame(callback) {
      frames.push(callback);
      return () => {
        frames = frames.filter((other) => other !== callback);
      };
    },
  });
  memory.update(ready);
  memory.open(key, offsets);
  memory.show();
  memory.viewportChanged(600);
}

beforeEach(() => {
  offsets = new Map([['feed', 800]]);
  sent = [];
  frames = [];
});

test('a list goes back to its place once its content is long enough, and remembers from then on', () => {
  openList();
  memory.contentChanged(1000);
  expect(sent).toEqual([]);
  memory.contentChanged(1399);
  nextFrame();
  nextFrame();
  expect(sent).toEqual([800, 800]);
  memory.scrolled(300);
  expect(offsets.get('feed')).toBe(800);
  memory.scrolled(799.5);
  expect(offsets.get('feed')).toBe(800);
  memory.scrolled(300);
  expect(offsets.get('feed')).toBe(300);
  memory.contentChanged(2000);
  expect(sent).toEqual([800, 800]);
});

test('the first drag takes the list over for good', () => {
  openList();
  memory.contentChanged(2000);
  memory.dragged(40);
  nextFrame();
  memory.contentChanged(3000);
  expect(sent).toEqual([800]);
  expect(offsets.get('feed')).toBe(40);
  memory.scrolled(-5);
  expect(offsets.get('feed')).toBe(0);
});

test('a list that has become too short stays where the member touches it, though it grows again', () => {
  openList();
  memory.contentChanged(1000);
  memory.touched();
  memory.contentChanged(3000);
  expect(sent).toEqual([]);
  openList('feed', false);
  memory.touched();
  memory.update(true);
  memory.contentChanged(3000);
  expect(sent).toEqual([800]);
});

test('a list that starts at its top is never torn back there', () => {
  offsets.clear();
  openList();
  memory.contentChanged(2000);
  memory.scrolled(500);
  memory.contentChanged(2500);
  expect(sent).toEqual([0]);
  expect(offsets.get('feed')).toBe(500);
});

test('while the data is loading nothing is remembered, and the place is taken up afterwards', () => {
  openList('feed', false);
  memory.contentChanged(2000);
  memory.scrolled(0);
  offsets.set('feed', 700);
  memory.hide();
  memory.show();
  memory.hide();
  memory.update(true);
  memory.show();
  expect(sent).toEqual([700]);
  expect(offsets.get('feed')).toBe(700);
});

test('of two lists with one key, the one still restoring leaves a newer offset alone', () => {
  openList();
  offsets.set('feed', 1200);
  memory.contentChanged(2000);
  memory.scrolled(100);
  memory.dragged(100);
  expect(sent).toEqual([]);
  expect(offsets.get('feed')).toBe(1200);
  memory.hide();
  memory.open('feed', offsets);
  memory.show();
  expect(sent).toEqual([1200]);
});

test.each([
  ['without a key', '', () => true],
  ['in another session', 'feed', () => false],
])('nothing is remembered or restored %s', (_, key, scopeCurrent) => {
  openList(key);
  memory.update(true, scopeCurrent);
  memory.contentChanged(2000);
  memory.dragged(50);
  memory.scrolled(60);
  expect(sent).toEqual([]);
  expect([...offsets]).toEqual([['feed', 800]]);
});

test.each([
  ['comes back to its place, though the phone is still laying it out', 2000, () => {}, [700, 700]],
  ['stays where the member touches it', 2000, () => memory.touched(), []],
  ['stays where a screen reader takes it', 2000, () => memory.scrolled(100), []],
  ['shows other content from its top', 1500, () => {}, []],
  ['shows another list at its own place', 2000, () => memory.open('feed', offsets), [800, 800]],
])('a page without a key that is read again after a look at another app %s', (_, length, goOn, expected) => {
  openList('');
  memory.contentChanged(2000);
  memory.scrolled(700);
  memory.leave();
  memory.contentChanged(900);
  memory.scrolled(300);
  goOn();
  memory.contentChanged(length);
  nextFrame();
  expect(sent).toEqual(expected);
});

test('whoever goes on without a touch after a look at another app is never torn back', () => {
  openList('');
  memory.contentChanged(2000);
  memory.scrolled(1400);
  memory.leave();
  memory.contentChanged(600);
  memory.scrolled(0);
  // A message has gone, so the page ends before that place.
  memory.contentChanged(1950);
  memory.scrolled(1350);
  expect(sent.splice(0)).toEqual([1400]);
  memory.scrolled(300);
  memory.contentChanged(1974);
  memory.contentChanged(1000);
  memory.contentChanged(1974);
  nextFrame();
  expect(sent).toEqual([]);
});
