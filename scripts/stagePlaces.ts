import type { World } from '../sandbox/world';
import { stageIndex } from '../src/app/ios/stage/addresses.web';
import { loadPlaces, type Name, type Place } from './places';

/** A place on the iOS stage, as `npm run look` and the stage's journey open it. */
export interface StagePlace extends Omit<Place, 'screen' | 'wechat' | 'shows'> {
  /** A line of the stage's index, or any other route: 'postDetail', 'bench/scene'. */
  at: string;
  /** With the switches on. */
  open?: boolean;
  shows?: Name;
}

/** What each file in `places/ios/` exports as `places`. The keys get 'ios-' put before them. */
export type StagePlaces = (world: World) => Record<string, StagePlace>;

/** The places of `places/ios/`, and one for each line of the stage's index that has none there. */
export async function loadStagePlaces(): Promise<StagePlaces> {
  const writtenOf = await loadPlaces<StagePlace>('places/ios');
  return (world) => {
    const written = Object.entries(writtenOf(world));
    const tapped = stageIndex()
      .filter((address) => !written.some(([, { at }]) => at === address))
      .map((address): [string, StagePlace] => [
        `index-${address.replace('/', '-')}`,
        { at: 'index', steps: [address] },
      ]);
    return Object.fromEntries([...written, ...tapped].map(([name, place]) => [`ios-${name}`, place]));
  };
}
