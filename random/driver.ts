import type { Sandbox } from '../sandbox/sandbox';
import type { World } from '../sandbox/world';
import type { Place } from '../scripts/places';

export interface Control {
  name: string;
  /** What a field holds; anything else has none. */
  text?: string;
  /** It belongs to the bars around the screen. */
  isInBars: boolean;
}

export interface Sight {
  /** What can be used now, in the order of drawing. */
  controls: Control[];
  /** Whether the screen itself has any text or label. The bars around it don't count. */
  hasWords: boolean;
  /** A dialog or a sheet lies over the screen. */
  isCovered: boolean;
  /** The way back has been walked to its end. */
  isOut: boolean;
}

export interface AppError {
  text: string;
  /** A screen's boundary has caught it, and offers to try again. */
  isCaught: boolean;
}

/** A phone as a random member holds it. Controls go by their index in the last sight. Only `rest` waits. */
export interface Held {
  look(): Promise<Sight>;
  tap(control: number): Promise<void>;
  type(control: number, text: string): Promise<void>;
  scroll(): Promise<void>;
  back(): Promise<void>;
  /** To another app and back. */
  goAway(): Promise<void>;
  /** Until nothing changes any more, or a few seconds have passed. */
  rest(): Promise<void>;
  /** Kills the app, and starts it again on its data at the place's screen. */
  restart(): Promise<void>;
  /** Those since the last call. */
  takeErrors(): AppError[];
  close(): Promise<void>;
}

export type AnyPlace = Pick<Place, 'as' | 'steps'> & Partial<Pick<Place, 'shows'>>;

export interface Driver<Kind extends AnyPlace> {
  name: 'android' | 'browser';
  placesOf: (world: World) => Record<string, Kind>;
  /** A new phone that has arrived at the place. */
  open(sandbox: Sandbox, place: Kind): Promise<Held>;
}
