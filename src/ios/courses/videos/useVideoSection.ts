import { useEffect, useLayoutEffect, useRef } from 'react';

import { createViewState } from '../../../core/createViewState';
import type { Operation, SentenceFor } from '../../../core/currentness/createOperations';
import { type Lease, useLease } from '../../../core/currentness/useLease';
import { useOperation } from '../../../core/currentness/useOperation';
import { type Scope, useScoped } from '../../../core/currentness/useScoped';
import { useViewState } from '../../../core/useController';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import type { CoursePlace } from '../courseRecord';
import type { VideoContext } from './videoRequests';

/** Asks the host for its one operation. It answers what ends the grant and takes the outcome, or nothing when it refuses. */
export type BeginOperation = (reloadAfter: boolean) => ((outcome?: string) => void) | undefined;

export interface VideoSectionProps {
  context: VideoContext;
  disabled: boolean;
  onBegin?: BeginOperation;
}

interface SectionOptions {
  scope?: Scope;
  /** Another version of the course ends the stay, but not the message. */
  version?: unknown;
  sentenceFor: SentenceFor;
}

/**
 * A section's stay and its one operation, which runs under the host's grant. The host locks the section while it
 * reads the course again after an operation, and the message outlasts that lock: it may say not to send again.
 */
export function useVideoSection(
  { context, disabled, onBegin }: VideoSectionProps,
  { scope = [], version, sentenceFor }: SectionOptions,
) {
  const { focused } = useIOSRouteFocus();
  const { token, accountId, communityId, courseId } = context;
  const active = focused && !disabled;
  const operation = useOperation([token, accountId, communityId, courseId, focused, ...scope], {
    active,
    sentenceFor,
  });
  const stay = useLease([operation.isCurrent, version], { active });
  const { stop } = operation;
  useLayoutEffect(() => stop, [stop, stay]);
  const running = useRef<{ outcome: string } | null>(null);
  const isIdle = () => stay.isCurrent() && !running.current;

  async function run(work: Operation, reloadAfter = false, failureOf = sentenceFor): Promise<void> {
    if (!isIdle()) return;
    const end = onBegin?.(reloadAfter);
    if (onBegin && !end) return;
    const own = (running.current = { outcome: '' });
    await operation.run(
      async (current) => (own.outcome = (await work(current)) ?? ''),
      (error) => (own.outcome = failureOf(error)),
    );
    running.current = null;
    end?.(own.outcome);
  }

  /** Stops the running operation, which then ends with this sentence. */
  function pause(sentence: string): void {
    if (!running.current) return;
    running.current.outcome = sentence;
    stop();
    operation.say(sentence);
  }

  return { ...operation, stay, isIdle, run, pause };
}

/** A section's record on the phone, read anew for each stay. Until then the last one still shows. */
export function useSectionRecord<Stored>(
  storageOf: (place: CoursePlace) => { read: () => Promise<Stored | null> },
  { accountId, communityId, courseId }: CoursePlace,
  stay: Lease,
) {
  const held = useScoped([accountId, communityId, courseId], () => ({
    ...createViewState<{ record: Stored | null; readIn?: Lease; failed?: boolean }>({ record: null }),
    storage: storageOf({ accountId, communityId, courseId }),
  }));
  useEffect(() => {
    if (!stay.active) return;
    const found = (record: Stored | null, failed = false) =>
      stay.isCurrent() && held.change({ record, readIn: stay, failed });
    held.storage.read().then(found, () => found(null, true));
  }, [held, stay]);

  const { record, readIn, failed } = useViewState(held);
  return {
    record,
    loaded: readIn === stay && !failed,
    unreadable: readIn === stay && failed === true,
    latest: () => held.getSnapshot().record,
    adopt(saved: Stored): void {
      if (stay.isCurrent()) held.change({ record: saved });
    },
  };
}

/** What a member has chosen during one stay. */
export function useStayState<State extends object>(stay: Lease, initial: State) {
  const view = useScoped([stay], () => createViewState(initial));
  return [useViewState(view), view] as const;
}
