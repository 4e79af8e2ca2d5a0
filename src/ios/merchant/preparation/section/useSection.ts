/*
 * Runs one section's form from loading to clearing. The stored draft is read first, and until that
 * succeeds nothing can be edited or written. After that, `draft` is what the form shows and `kept`
 * holds the text it's compared with, which decides whether it's dirty. Actions go through one
 * useOperation, so the form is disabled while one is busy. Dirty drafts are also held in
 * UnkeptSections under the section's title, from where a later mount for the same subject takes
 * them up.
 */
import { useContext, useEffect, useState } from 'react';

import type { Operation, RunningOperation } from '../../../../core/currentness/createOperations';
import type { Scope } from '../../../../core/currentness/useScoped';
import { useOperation } from '../../../../core/currentness/useOperation';
import { isConfirmed } from '../../../../core/isConfirmed';
import { parseJsonRecord } from '../../../../core/json';
import { userFacingError } from '../../../../core/messages/userFacing';
import { useLatest } from '../../../../navigation/useLatest';
import { useIOSRouteFocus } from '../../../../ui/ios/routeContext';
import type { MerchantContext } from '../../onboarding/merchantAccess';
import type { JourneyProfile } from '../../onboarding/merchantJourney';
import { UnkeptSections } from '../unkeptSections';
import { IdentitySceneValidationError } from './sectionRules';
import type { SectionStore } from './sectionStore';

export interface SectionProps {
  context: MerchantContext;
  profile: JourneyProfile;
  disabled: boolean;
  onDirtyChange: (dirty: boolean) => void;
}

export interface SectionWords {
  title: string;
  about: string;
  /** What the toggle calls the section, and its verb while the section is closed. */
  toggle: [verb: string, name: string];
  buttons: [check: string, keep: string, clear: string];
  clearQuestion: [title: string, message: string];
  loaded: string;
  unreadable: string;
  failed: string;
  kept: string;
  cleared: string;
}

interface SectionKind<Draft> {
  words: SectionWords;
  store: () => SectionStore<Draft>;
  blank: () => Draft;
  /** What else ends a running action when it changes. */
  scope?: Scope;
  /** Brings a draft into line with the page, or answers it as it is. `refitted` tells of a stored one that it changed. */
  follows?: { fit: (draft: Draft) => Draft; refitted: string };
  isLocked?: (draft: Draft) => boolean;
}

/** The state of one section's panel, for one account, community and subject. */
export function useSection<Draft>(props: SectionProps, kind: SectionKind<Draft>) {
  const { profile, disabled } = props;
  const { words, store, blank, scope = [], follows, isLocked } = kind;
  // Lets the effects below call the newest props and callbacks without running again for each new
  // function.
  const latest = useLatest({ ...props, ...kind });
  const unkept = useContext(UnkeptSections);
  const subject = `${profile.id} ${profile.subjectType}`;

  // Read once, at mounting, because the effect below rewrites this entry as the draft changes. An
  // entry of another subject is ignored.
  const [typedBefore] = useState(() => {
    const held = parseJsonRecord(unkept?.get(words.title));
    // This hook put it there itself. It may be unfinished, so the record's own check could refuse it.
    return held?.subject === subject ? (held.draft as Draft) : null;
  });
  const [typed, setDraft] = useState(() => typedBefore ?? blank());
  const [kept, setKept] = useState(() => ({
    text: JSON.stringify(blank()),
    isLoaded: false,
    isStored: false,
  }));
  const [isOpen, setOpen] = useState(false);
  const { focused } = useIOSRouteFocus();
  const { active, busy, asking, message, failed, place, isCurrent, run, askAndRun, say } = useOperation(
    scope,
    {
      active: focused && !disabled,
      // A broken rule already speaks to the owner, so its sentence is shown unchanged; other
      // errors are put into words with `failed` as the fallback.
      sentenceFor: (error) =>
        error instanceof IdentitySceneValidationError
          ? error.message
          : userFacingError(error, words.failed, { operation: 'read' }),
    },
  );

  // `fit` has to answer the same object when there is nothing to change. A fresh copy would differ
  // from `typed` at each render and set the state again without end.
  const draft = follows?.fit(typed) ?? typed;
  if (draft !== typed) setDraft(draft);
  if (isOpen && !active) setOpen(false);
  const { isLoaded, isStored } = kept;
  // Compared as text, so typing something and taking it back leaves the form clean. The order of
  // the members counts too.
  const isDirty = JSON.stringify(draft) !== kept.text;
  const enabled = active && isLoaded && !busy && !isLocked?.(draft);

  useEffect(() => {
    if (isLoaded) return;
    const now = latest.current;
    const load: Operation = async (running) => {
      // If this throws, `isLoaded` stays false and the form stays disabled, so an unreadable
      // record can't be edited over.
      const stored = await now.store().read();
      if (!running.isCurrent()) return;
      setKept(({ text }) => ({
        text: stored ? JSON.stringify(stored) : text,
        isLoaded: true,
        isStored: !!stored,
      }));
      if (!stored) return;
      // What was typed before wins over the stored draft. `kept` has the stored text all the same,
      // so the difference shows as dirty.
      const taken = typedBefore ?? stored;
      setDraft(taken);
      return now.follows && now.follows.fit(taken) !== taken ? now.follows.refitted : now.words.loaded;
    };
    void run(load, () => now.words.unreadable);
  }, [run, isLoaded, latest, typedBefore]);

  useEffect(() => {
    // Before loading, the draft is compared with the blank. A held draft that the owner had
    // emptied would look clean and be dropped, though the stored one differs.
    if (!isLoaded) return;
    if (isDirty) unkept?.set(words.title, JSON.stringify({ subject, draft }));
    else unkept?.delete(words.title);
  }, [unkept, words, subject, draft, isDirty, isLoaded]);

  useEffect(() => latest.current.onDirtyChange(isDirty), [latest, isDirty]);
  // On unmounting, the page is told that nothing is dirty here, or it would go on counting a form
  // that's gone.
  useEffect(() => () => latest.current.onDirtyChange(false), [latest]);

  const act = (operation: Operation) => void (enabled && run(operation));
  /** Nothing else can change the draft while the question is open. */
  const askAndAct = (ask: () => Promise<boolean>, operation: Operation) =>
    void (enabled && askAndRun(ask, operation));
  const confirm = (title: string, text: string, operation: Operation, yes = '清除', no = '保留') =>
    askAndAct(() => isConfirmed(title, text, { text: yes, style: 'destructive' }, no), operation);

  /** The form is longer than the screen, so what its last three buttons have achieved is said beside them. */
  const sayAtFoot = (sentence: string) => say(sentence, { place: 'foot' });

  // Makes `next` both the draft and the text it's compared with, so the form becomes clean in one
  // step.
  function settle(running: RunningOperation, next: Draft, isNowStored: boolean): void {
    if (!running.isCurrent()) return;
    setDraft(next);
    setKept({ text: JSON.stringify(next), isLoaded: true, isStored: isNowStored });
  }

  return {
    words,
    draft,
    enabled,
    message,
    failed,
    isAtFoot: place === 'foot',
    isCurrent,
    isKept: isStored && !isDirty,
    isOpen: isOpen && active,
    canToggle: active && !(busy && isLoaded),
    toggle: () => setOpen(!isOpen),
    act,
    askAndAct,
    confirm,
    /** For an action, which has made sure that it's current. */
    setDraft,
    // Input that arrives during an action or an open question is dropped, so it can't change the
    // draft that the action is working on.
    edit: (change: (draft: Draft) => Draft): void => {
      if (enabled && !asking && isCurrent()) setDraft(change);
    },
    check: (operation: Operation) =>
      act(async (running) => {
        const verdict = await operation(running);
        if (verdict) sayAtFoot(verdict);
      }),
    // The write comes first: if it throws, `kept` is untouched and the draft still counts as
    // dirty.
    keep: () =>
      act(async (running) => {
        await store().write(draft);
        settle(running, draft, true);
        sayAtFoot(words.kept);
      }),
    clear: () =>
      confirm(...words.clearQuestion, async (running) => {
        await store().clear();
        settle(running, blank(), false);
        sayAtFoot(words.cleared);
      }),
  };
}
export type Section<Draft> = ReturnType<typeof useSection<Draft>>;
