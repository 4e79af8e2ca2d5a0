import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react';
import type { View } from 'react-native';

import { isPicking } from '../core/currentness/whilePicking';
import { appLifecycle } from '../platform/appLifecycle';
import { useIOSRouteFocus } from './ios/routeContext';
import { lastTouch } from './lastTouch';
import { spacing } from './tokens';

type Mark = RefObject<View | null>;

interface PageSight {
  /** To be asked first of all about each touch on the page. It takes none. */
  seeTouch(): boolean;
  /** Whether the page's next sentence may be the answer to a touch. */
  awaitsAnswer(): boolean;
  /** Scrolls until the mark stands at the top of the page. */
  show(mark: Mark): void;
  /** Scrolls up to a sentence that answers a press, if it's above the window. */
  showAnswer(mark: Mark): void;
}

/** Null where the page can't scroll to its content, as in a window of its own. */
export const PageSightContext = createContext<PageSight | null>(null);

interface Page {
  /** Holds the visible part of the page. */
  frame: Mark;
  content: () => View | null;
  /** What stays at the top while the page scrolls, and covers as much of it. */
  headerHeight: RefObject<number>;
  scrollTo: (offset: number) => void;
}

/** Answers are looked for here alone: a page behind it says something too, and must keep its place. */
let touchedPage: PageSight | null = null;

function createPageSight({ frame, content, headerHeight, scrollTo }: Page): PageSight {
  function bring(mark: Mark, room: number): void {
    const within = content();
    if (!mark.current || !within) return;
    lastTouch.clear();
    mark.current.measureLayout(within, (_x, y) => scrollTo(Math.max(0, y - headerHeight.current - room)));
  }

  function bringIfAbove(mark: Mark): void {
    if (!sight.awaitsAnswer()) return;
    frame.current?.measureInWindow((_left, top) =>
      mark.current?.measureInWindow((_x, y, _width, height) => {
        if (y + height / 2 >= top + headerHeight.current) return;
        lastTouch.afterDoubleTap(() => sight.awaitsAnswer() && bring(mark, spacing.md));
      }),
    );
  }

  const sight: PageSight = {
    seeTouch() {
      touchedPage = sight;
      return false;
    },
    awaitsAnswer: () => touchedPage === sight && lastTouch.awaitsAnswer(),
    show: (mark) => lastTouch.afterDoubleTap(() => bring(mark, 0)),
    showAnswer: (mark) => requestAnimationFrame(() => bringIfAbove(mark)),
  };
  return sight;
}

export function usePageSight(page: Page): PageSight {
  const [sight] = useState(() => createPageSight(page));
  const { focused } = useIOSRouteFocus();
  // What stands there when a page opens or comes back answers nothing.
  useEffect(() => lastTouch.clear(), [focused]);
  useEffect(
    () => appLifecycle.onState((state) => state !== 'active' && !isPicking() && lastTouch.clear()),
    [],
  );
  return sight;
}

/**
 * The words by which a sentence may answer a press. One that trails off ("正在提交…") only bridges the time until the
 * answer, and a count that goes on is none.
 */
export function answerIn(sentence: ReactNode): string {
  const words = [sentence].flat(9).map(String).join('').replace(/\d+/g, '');
  return words.endsWith('…') ? '' : words;
}

/** Whenever the sentence says something new, the page scrolls up to it where that is needed. */
export function useAnswerInSight(sentence: ReactNode, quiet: boolean): Mark {
  const sight = useContext(PageSightContext);
  const mark = useRef<View>(null);
  const answer = answerIn(sentence);
  useEffect(() => {
    if (!answer) return;
    if (quiet) lastTouch.answeredInPlace();
    else sight?.showAnswer(mark);
  }, [sight, answer, quiet]);
  return mark;
}
