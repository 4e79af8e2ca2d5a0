import { setAppState } from './appLifecycle.node';
import { onNewPhone } from './newPhone.node';

export interface Visit {
  /** The app goes to the background and comes back, as it does on Android. */
  leavesApp?: boolean;
  /** What happens while the member is in the sheet, which stays open until this has settled. */
  meanwhile?: () => unknown;
}

/** What the member will do in one of the system's sheets, visit by visit. An error is the sheet's failure. */
export function createVisits<Choice>(sheet: string) {
  const planned: (Visit & { choice: Choice | Error })[] = [];
  onNewPhone(() => (planned.length = 0));
  return {
    plan: (choice: Choice | Error, visit: Visit = {}): void => void planned.push({ ...visit, choice }),
    async next(): Promise<Choice> {
      const visit = planned.shift();
      if (!visit) throw new Error(`The test hasn't said what the member does in the ${sheet}.`);
      if (visit.leavesApp) setAppState('background');
      await visit.meanwhile?.();
      if (visit.leavesApp) setAppState('active');
      if (visit.choice instanceof Error) throw visit.choice;
      return visit.choice;
    },
  };
}
