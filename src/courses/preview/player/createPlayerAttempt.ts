/*
 * Runs one page of the private player from its making to its first failure or its closing. The
 * nonce and html are made at once, but nothing is heard until the attempt is opened, which hands
 * out the command sink and starts the startup clock. Each message from the page is checked for its
 * nonce and source and then becomes either a callback or a failure. Failures of the web view
 * itself come in through the same fail, so they share the limit of one report.
 */
import { createViewState } from '../../../core/createViewState';
import { isAhead } from '../../../core/dateTime';
import {
  createPrivateVODCommandScript,
  isAllowedPrivateVODMessageSource,
  parsePrivateVODEvent,
} from './playerProtocol';
import type { PrivatePlayerSession } from './playerSession';
import type { CommandSink, PrivatePlayerEvent } from './playerTypes';

/**
 * Counted from open; a page that isn't ready by then fails with 'startup-timeout'.
 */
const STARTUP_MS = 15_000;

export interface PlayerFrameEvents {
  /** Gets what sends commands into the page, and null when no page takes any. */
  onCommandSink: (sink: CommandSink | null) => void;
  onReady: () => void;
  onPlaying: () => void;
  onPaused: () => void;
  onTime: (positionSeconds: number, durationSeconds: number) => void;
  onEnded: () => void;
  onTrialEnded: () => void;
  onCredentialExpired: () => void;
  onTogglePlayback?: () => void;
  /** At most once for each page. */
  onError: (code: string) => void;
}

/** How a presentation makes its pages. */
export interface PageMaker {
  /** "" when the phone has no secure source. */
  createNonce: () => string;
  createDocument: (session: PrivatePlayerSession, nonce: string) => string;
  /** Errors of the page that only pause it. */
  pausingCodes?: readonly string[];
}

interface AttemptState {
  status: 'loading' | 'ready' | 'error';
  errorCode: string;
}

/**
 * An empty nonce and a maker that throws both give null, so open has one case to report,
 * 'secure-runtime-unavailable'.
 */
function documentOrNull(maker: PageMaker, session: PrivatePlayerSession, nonce: string): string | null {
  try {
    return nonce ? maker.createDocument(session, nonce) : null;
  } catch {
    return null;
  }
}

/** One page with one nonce. After its first failure, or once it has been closed, nothing of it counts. */
export function createPlayerAttempt(
  session: PrivatePlayerSession,
  maker: PageMaker,
  events: () => PlayerFrameEvents,
) {
  const nonce = maker.createNonce();
  const html = documentOrNull(maker, session, nonce);
  const { getSnapshot, subscribe, change } = createViewState<AttemptState>({
    status: 'loading',
    errorCode: '',
  });
  let isOpen = false;
  const statusIs = (status: AttemptState['status']) => getSnapshot().status === status;
  const isHeard = () => isOpen && !statusIs('error');

  function fail(errorCode: string): void {
    if (!isHeard()) return;
    // The status changes before the callback, so a further failure set off by onError is no longer
    // heard and the report stays single.
    change({ status: 'error', errorCode });
    events().onError(errorCode);
  }

  function pass(event: PrivatePlayerEvent): void {
    // Asked for with each event, so a handler replaced since the page was made isn't called.
    const listener = events();
    switch (event.type) {
      case 'ready':
        change({ status: 'ready' });
        return listener.onReady();
      case 'playing':
        return listener.onPlaying();
      case 'paused':
        return listener.onPaused();
      case 'ended':
        return listener.onEnded();
      case 'trial-ended':
        return listener.onTrialEnded();
      case 'credential-expired':
        return listener.onCredentialExpired();
      case 'time':
        return listener.onTime(event.positionSeconds, event.durationSeconds);
      case 'error':
        // With Android's list, 'command-failed' is passed on as a pause and the page lives on,
        // while any code not listed ends the attempt.
        return maker.pausingCodes?.includes(event.code) ? listener.onPaused() : fail(event.code);
      case 'toggle-requested':
        // A request that comes before the page is ready or after the source has expired is ignored
        // without a report.
        if (statusIs('ready') && isAhead(session.source.expiresAt)) listener.onTogglePlayback?.();
    }
  }

  function receiveMessage({ data, url }: { data: string; url?: string }): void {
    if (!isHeard()) return;
    const event = parsePrivateVODEvent(data, nonce);
    // A message that can't be read with this nonce isn't skipped: it ends the attempt.
    if (!event) fail('message-invalid');
    else if (!isAllowedPrivateVODMessageSource(url, session)) fail('message-source-invalid');
    else pass(event);
  }

  /** `inject` runs a script in this attempt's page. */
  function open(inject: (script: string) => void): () => void {
    // Has to be set before the fail below, which would otherwise return early and leave the
    // missing page unreported.
    isOpen = true;
    const send: CommandSink = (command) => inject(createPrivateVODCommandScript(command, nonce));
    // The sink handed out asks isHeard for each command, so one that is kept after a failure or a
    // close sends nothing.
    events().onCommandSink(html === null ? null : (command) => isHeard() && send(command));
    if (html === null) fail('secure-runtime-unavailable');
    const watch = setTimeout(() => statusIs('loading') && fail('startup-timeout'), STARTUP_MS);
    return () => {
      isOpen = false;
      clearTimeout(watch);
      // Uses send directly, because isOpen is already false and the guarded sink would drop this
      // last command.
      send({ type: 'destroy' });
      events().onCommandSink(null);
    };
  }

  return { getSnapshot, subscribe, html, open, fail, receiveMessage };
}
