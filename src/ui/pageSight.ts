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
  /**
   * Scrolls up to what answers a touch, if it's above the window and the member hasn't gone on. To what answers `below`
   * the button it scrolls down, no further than it must.
   */
  showAnswer(mark: Mark, below: boolean): void;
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

/** In points: as much of a page's end as the tab bar may cover. */
const COVERED = 112;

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

  function bringIfHidden(mark: Mark, below: boolean): void {
    if (!sight.isTouched()) return;
    frame.current?.measureInWindow((_left, top, _width, room) =>
      mark.current?.measureInWindow((_x, y, _markWidth, height) => {
        // What is hidden has no height, and stands nowhere.
        const isAbove = height > 0 && y + height / 2 < top + headerHeight.current;
        // Further down it's a row's earlier answer, drawn again after a touch elsewhere.
        const isAtEnd = Math.abs(y + height - top - room) < COVERED;
        if (below ? isAtEnd : isAbove)
          bring(mark, below ? room - headerHeight.current - height - COVERED : spacing.md);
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
    showAnswer: (mark, below) => void setTimeout(bringIfHidden, LOOK_MS, mark, below),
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
      showAnswer(mark, below) {
        if (touchedPanel === panel) page.showAnswer(mark, below);
      },
    };
    return panel;
  }, [page]);
}

/** Whenever a form's answer changes, the page scrolls to the mark where that is needed: up, or down to one `below`. */
export function useAnswerInSight(answer: ReactNode, below = false): Mark {
  const sight = useContext(PageSightContext);
  const mark = useRef<View>(null);
  useEffect(() => {
    if (answer) sight?.showAnswer(mark, below);
  }, [sight, answer, below]);
  return mark;
}
