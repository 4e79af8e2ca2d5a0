import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { View } from 'react-native';

import { onLeaving } from '../core/currentness/whilePicking';
import { spacing } from './tokens';
import { LOOK_MS } from './useSeen';

type Mark = RefObject<View | null>;

interface PageSight {
  /** To be asked first of all about each touch on the page. It takes none. */
  seeTouch(): boolean;
  /** The member has touched something here last, and hasn't gone on. */
  isTouched(): boolean;
  /** Scrolls until the mark stands at the top of the page. */
  show(mark: Mark): void;
  /** Scrolls up to what answers a touch, if it's above the window and the member hasn't gone on. */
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

/** Where the member has touched something last, until they go on. */
let touchedPage: PageSight | null = null;
/** The panel of that page which the touch has met, if it has a sight of its own. */
let touchedPanel: PageSight | null = null;

/** The member scrolls, types or leaves. No page may take them away from there. */
export function goOn(): void {
  touchedPage = null;
}

function createPageSight({ frame, content, headerHeight, scrollTo }: Page): PageSight {
  function bring(mark: Mark, room: number): void {
    const within = content();
    if (!mark.current || !within) return;
    goOn();
    mark.current.measureLayout(within, (_x, y) => scrollTo(Math.max(0, y - headerHeight.current - room)));
  }

  function bringIfAbove(mark: Mark): void {
    if (!sight.isTouched()) return;
    frame.current?.measureInWindow((_left, top) =>
      mark.current?.measureInWindow((_x, y, _width, height) => {
        // What is hidden has no height, and stands nowhere.
        if (height > 0 && y + height / 2 < top + headerHeight.current) bring(mark, spacing.md);
      }),
    );
  }

  // The second tap of a double tap has to find what the first one did still in its place.
  const sight: PageSight = {
    seeTouch() {
      touchedPage = sight;
      touchedPanel = null;
      return false;
    },
    isTouched: () => touchedPage === sight,
    show: (mark) => void setTimeout(bring, LOOK_MS, mark, 0),
    showAnswer: (mark) => void setTimeout(bringIfAbove, LOOK_MS, mark),
  };
  return sight;
}

export function usePageSight(page: Page): PageSight {
  const [sight] = useState(() => createPageSight(page));
  useEffect(() => onLeaving(goOn), []);
  return sight;
}

/** For a list with buttons at its end that turn its pages: where it begins, and what brings the member there. */
export function useListTop(): [top: Mark, showTop: () => void] {
  const sight = useContext(PageSightContext);
  const top = useRef<View>(null);
  return [top, () => sight?.show(top)];
}

/** The sight of a panel within the page. Only a touch on the panel itself can be answered there. */
export function usePanelSight(): PageSight | null {
  const page = useContext(PageSightContext);
  return useMemo(() => {
    if (!page) return null;
    const panel: PageSight = {
      ...page,
      seeTouch() {
        touchedPage = page;
        touchedPanel = panel;
        return false;
      },
      showAnswer(mark) {
        if (touchedPanel === panel) page.showAnswer(mark);
      },
    };
    return panel;
  }, [page]);
}

/** Whenever a form's answer changes, the page scrolls up to the mark where that is needed. */
export function useAnswerInSight(answer: ReactNode): Mark {
  const sight = useContext(PageSightContext);
  const mark = useRef<View>(null);
  useEffect(() => {
    if (answer) sight?.showAnswer(mark);
  }, [sight, answer]);
  return mark;
}
