/*
 * Builds a complete SVG: the kind and the seed make a pen, its first two colours a sky, and the
 * scene is drawn on top.
 */
import { refuse } from '../route';
import { box, createPen } from './drawing';
import { scenes } from './scenes';

/** A picture of this kind as SVG; another seed gives another one. */
export function drawPicture(kind: string, seed: string): string {
  // Own keys only, so that a kind like 'constructor' gets the 404 and not an inherited function.
  const scene = Object.hasOwn(scenes, kind) ? scenes[kind] : undefined;
  if (!scene) throw refuse(404, 'NOT_FOUND', 'No such picture.');
  const pen = createPen(`${kind} ${seed}`);
  const [high, low] = pen.colours;
  // A face shows just the square from 100 to 300 across and 50 to 250 down.
  const view =
    kind === 'face'
      ? 'viewBox="100 50 200 200" width="400" height="400"'
      : 'viewBox="0 0 400 300" width="1200" height="900"';
  const sky = `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${high}"/><stop offset="1" stop-color="${low}"/></linearGradient>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" ${view}>${sky}${box(0, 0, 400, 300, 'url(#sky)')}${scene(pen)}</svg>`;
}
