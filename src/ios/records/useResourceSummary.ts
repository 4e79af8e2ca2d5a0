/*
 * Reads the plans and the quota of a community in parallel and returns them as one summary. Each
 * result is stored with the identity it was read under, and is handed out only while that identity
 * is still the current one. Loading starts on mount and again whenever `load` changes.
 */
import { useEffect, useState } from 'react';

import { useOperation } from '../../core/currentness/useOperation';
import { useScoped } from '../../core/currentness/useScoped';
import { readFinancial } from '../../core/finance/financialRequest';
import type { PlanScope } from '../plans/planConnection';
import {
  type ResourceAllocation,
  type ResourceWorkspace,
  validateAllocation,
  validateResourceWorkspace,
} from './resourceReplies';

/** Each record is null when its read has failed. */
interface Summary {
  identity: string;
  workspace: ResourceWorkspace | null;
  allocation: ResourceAllocation | null;
}

/** A community's plans and its quota, which fail each on its own. What was read before the app went away is hidden. */
export function useResourceSummary({ token, accountId, communityId }: PlanScope, paused: boolean) {
  const { active, generation, busy, run, stop } = useOperation([token, accountId, communityId], {
    active: !paused,
    // The sentence is empty because failed reads become null, and the view words them itself.
    sentenceFor: () => '',
  });
  const identity = JSON.stringify([token, accountId, communityId, generation]);
  const [summary, setSummary] = useState<Summary | null>(null);

  const load = useScoped([run], () => () => {
    // Ends the previous run first, so a reload replaces it.
    stop();
    return run(async ({ signal, isCurrent }) => {
      // Catching here keeps `Promise.all` from rejecting, so one failed read doesn't discard the
      // other.
      const read = <T>(record: string, check: (reply: unknown, communityId: string) => T) =>
        readFinancial(
          { token, accountId, communityId },
          'finance',
          `/communities/${communityId}/${record}`,
          signal,
          (reply) => check(reply, communityId),
          isCurrent,
        ).catch(() => null);
      const [workspace, allocation] = await Promise.all([
        read('plan', validateResourceWorkspace),
        read('resources', validateAllocation),
      ]);
      // A run that has been overtaken must not overwrite the newer summary.
      if (isCurrent()) setSummary({ identity, workspace, allocation });
    });
  });
  useEffect(() => void load(), [load]);

  return { active, busy, load, summary: summary?.identity === identity ? summary : null };
}
