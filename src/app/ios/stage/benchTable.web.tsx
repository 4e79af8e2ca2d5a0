import { type IOSScreen, iosScreen } from '../iosScreen';

/** What no route shows, by the name in `#ios/bench/NAME`, in alphabetical order. Never import one at the top. */
export const benchTable: Record<string, IOSScreen> = {
  scene: iosScreen(
    () => import('./benches/SceneBench.web'),
    ({ SceneBench }) => <SceneBench />,
  ),
};
