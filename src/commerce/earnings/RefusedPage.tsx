import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Notice, Screen } from '../../ui/widgets';

/** Clients refuse a malformed account while they're made, which is while their page is drawn. */
export function madeOrRefused<T>(make: () => T): T | Error {
  try {
    return make();
  } catch (error) {
    if (error instanceof Error) return error;
    throw error;
  }
}

export function RefusedPage(props: { title: string; backLabel: string; onBack: () => void; refusal: Error }) {
  const { refusal, ...header } = props;
  return (
    <Screen androidCompact>
      <AndroidSubpageHeader {...header} />
      <Notice danger>{refusal.message}</Notice>
    </Screen>
  );
}
