/*
 * Holds what a screen of managed content needs: the filter, the paged list, the opened record and
 * the reasons typed for its actions. A lease on token, community and kind gives each generation
 * its own pages object, whose loadPage feeds the paged list; the loaded rows are then filtered for
 * display. For one row, actionsFor builds the props of useContentActions, and its callbacks write
 * the results back into the list, the page map and the reasons.
 */
import { useState } from 'react';

import { createViewState } from '../../core/createViewState';
import { useLease } from '../../core/currentness/useLease';
import { useScoped } from '../../core/currentness/useScoped';
import { usePagedList } from '../../core/paging/usePagedList';
import { isFilledText } from '../../core/text';
import { useViewState } from '../../core/useController';
import type { ManagedContentKind } from '../../management/content/managedContentPage';
import { useLatest } from '../../navigation/useLatest';
import { useOpaqueRenderKey } from '../../navigation/useOpaqueRenderKey';
import { useIOSRouteFocus, useIOSUnsavedChanges } from '../../ui/ios/routeContext';
import type { ContentAction } from './contentActionRules';
import { createContentPages } from './createContentPages';
import type { ManagedContentRow } from './managedContentRows';
import type { IOSContentManagementActionsProps } from './useContentActions';

interface Filter {
  kind: ManagedContentKind;
  status: string;
  search: string;
}

type Reasons = Partial<Record<ContentAction, string>>;

/** Leaving the app closes a review. What was typed in it is there when the same one is opened again. */
function createTypedReasons() {
  // The texts stay outside the view state, by record id; subscribers hear only whether there are
  // any.
  const reasons = new Map<string, Reasons>();
  const view = createViewState({ hasAny: false });
  return {
    ...view,
    of: ({ id }: ManagedContentRow): Reasons => reasons.get(id) ?? {},
    keep({ id }: ManagedContentRow, typed: Reasons): void {
      reasons.set(id, typed);
      // Looks through the texts of all records, so clearing one with {} leaves hasAny true while
      // another still has a filled reason.
      const hasAny = [...reasons.values()].flatMap(Object.values).some(isFilledText);
      // The whole list is drawn again with each change.
      if (hasAny !== view.getSnapshot().hasAny) view.change({ hasAny });
    },
  };
}

export const allOf = (kind: ManagedContentKind): Filter => ({ kind, status: 'all', search: '' });

const lower = (text: string) => text.toLowerCase();

function passes({ status, search }: Filter, row: ManagedContentRow): boolean {
  if (status !== 'all' && status !== row.status) return false;
  // Case and outer spaces don't count: ' Tang ' finds a row titled 'tang poems'. A search of
  // spaces only passes every row whose status fits.
  const sought = lower(search.trim());
  return sought === '' || lower(`${row.title} ${row.body} ${row.author}`).includes(sought);
}

export function useContentRecords(token: string, communityId: string) {
  const [filter, setFilter] = useState(allOf('posts'));
  const { kind } = filter;
  const { focused } = useIOSRouteFocus();
  const { active, generation, isCurrent } = useLease([token, communityId, kind], { active: focused });
  const pages = useScoped([token, communityId, kind, generation], () =>
    createContentPages({ token, communityId, kind }),
  );
  // Scoped without kind or generation, so typed reasons outlast a switch between posts and
  // comments or a renewed lease, while pages starts over with both.
  const reasons = useScoped([token, communityId], createTypedReasons);
  useIOSUnsavedChanges(useViewState(reasons).hasAny);
  const { actorId, denied, observed, selected } = useViewState(pages);
  const list = usePagedList<ManagedContentRow>({
    scopeKey: String(useOpaqueRenderKey(pages)),
    identify: ({ id }) => id,
    paused: !active,
    replaceOnRefresh: true,
    loadPage: (page, pageSize, signal) => pages.loadPage(page, pageSize, signal, isCurrent),
  });

  const isVisible = active && !denied;
  // The filter sees only rows that are already loaded; a match on a later page appears once that
  // page has been read.
  const shown = isVisible ? list.visibleItems.filter((row) => passes(filter, row)) : [];
  const isWaiting = !active || list.loading || list.loadingMore;
  // Callbacks made in an earlier render ask through this for the rows and the waiting state of the
  // latest one.
  const now = useLatest({ shown, isWaiting });
  // Compares objects, not ids: once a fresh copy has taken a row's place, the old object no longer
  // counts as shown.
  const isShown = (row: ManagedContentRow) => isCurrent() && now.current.shown.includes(row);
  const isWithinReach = (row: ManagedContentRow) => isShown(row) && !now.current.isWaiting;
  // A selected row that the filter hides, or that a refresh replaces, counts as closed, though
  // selected still holds it.
  const openRow = selected && shown.includes(selected) ? selected : null;

  function actionsFor(row: ManagedContentRow): IOSContentManagementActionsProps | null {
    const sourcePage = pages.sourcePages.get(row.id);
    // The scope needs the reader's id, which is known only after a page has loaded. Pages count
    // from 1, so a falsy sourcePage means that the row isn't in the map.
    if (!actorId || !sourcePage) return null;
    return {
      scope: { token, communityId, accountId: actorId, kind, targetId: row.id },
      row,
      sourcePage,
      current: () => isWithinReach(row),
      reasonTypedFor: (action) => reasons.of(row)[action] ?? '',
      onReason: (action, reason) => reasons.keep(row, { ...reasons.of(row), [action]: reason }),
      // Setting denied hides every row through isVisible, until a page that loads successfully
      // sets it back to false.
      onDenied: () => pages.change({ denied: true, selected: null }),
      onObserved(fresh, text, page) {
        reasons.keep(row, {});
        // The reasons are cleared even if the row is gone, but the list, the page map and the
        // message change only while it's shown.
        if (!isShown(row)) return;
        pages.sourcePages.set(fresh.id, page);
        list.updateItems((rows) => rows.map((other) => (other.id === fresh.id ? fresh : other)));
        pages.change({ observed: text, selected: null });
      },
    };
  }

  function open(row: ManagedContentRow): void {
    if (isWithinReach(row)) pages.change({ selected: row });
  }

  const close = () => pages.change({ selected: null });
  return {
    filter,
    setFilter,
    list,
    shown,
    denied,
    observed,
    isVisible,
    isWaiting,
    openRow,
    open,
    close,
    actionsFor,
  };
}
