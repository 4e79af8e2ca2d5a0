/*
 * Mounts a window of the rows and stands empty views in for measured rows outside it. Scroll
 * reports, new measurements and renders all go through schedule, which keeps at most one timer
 * waiting; update then asks nextSpan for a window and sets state only if it differs. The caller
 * owns the heights map, which is changed in place and so causes no render by itself.
 */
import { memo, useCallback, useImperativeHandle, useLayoutEffect, useRef, useState, type Ref } from 'react';
import { View, type LayoutChangeEvent } from 'react-native';

import { nextSpan, rowTops, type Span } from './rowWindow';
import type { Row } from './scrollMemory/androidVirtualizedRows';

export interface VirtualRowsHandle {
  scrolled(offset: number, viewport: number): void;
}

export function VirtualRows({
  rows,
  ref,
  heights,
}: {
  rows: Row[];
  ref: Ref<VirtualRowsHandle>;
  heights: Map<string, number>;
}) {
  const [span, setSpan] = useState<Span>({ first: 0, end: 8 });
  const place = useRef({ offset: 0, viewport: 0 });
  const timer = useRef<ReturnType<typeof setTimeout> | null>(null);
  const last = useRef(0);
  // A row without a key of its own goes by its index, so its height belongs to the position, not
  // the content.
  const keys = rows.map((row, index) => (typeof row === 'object' && row.key) || `screen-row-${index}`);
  const latest = useRef({ span, keys });
  // Runs after every render, so that a waiting timer finds the present span and keys, and new rows
  // get their window checked.
  useLayoutEffect(() => {
    latest.current = { span, keys };
    schedule();
  });
  const update = useCallback(() => {
    timer.current = null;
    const { span, keys } = latest.current;
    const { offset, viewport } = place.current;
    // Before a scroll report brings a viewport height, the initial span of 0 to 8 stays.
    if (viewport <= 0) return;
    const next = nextSpan(span, rowTops(keys.map((key) => heights.get(key))), offset, viewport);
    if (next.first === span.first && next.end === span.end) return;
    last.current = performance.now();
    setSpan(next);
  }, [heights]);
  const schedule = useCallback(() => {
    if (timer.current !== null) return;
    // Keeps window changes about 40 ms apart: 15 ms after the last one the timer waits 25 ms,
    // after 60 ms it waits 0.
    timer.current = setTimeout(update, Math.max(0, last.current + 40 - performance.now()));
  }, [update]);
  useImperativeHandle(
    ref,
    () => ({
      scrolled(offset, viewport) {
        place.current = { offset, viewport };
        schedule();
      },
    }),
    [schedule],
  );
  const measured = useCallback(
    (key: string, height: number) => {
      if (heights.get(key) === height) return;
      heights.set(key, height);
      schedule();
    },
    [heights, schedule],
  );

  const tops = rowTops(keys.map((key) => heights.get(key)));
  const first = Math.min(span.first, rows.length);
  const end = Math.min(span.end, rows.length);
  let seen = rows.length;
  // Leaves unmeasured rows at the end out of the lower spacer: with 20 rows, end at 8 and the
  // first 12 measured, seen stops at 12 and the spacer covers rows 8 to 11.
  while (seen > end && !heights.has(keys[seen - 1]!)) seen -= 1;
  return (
    <>
      <View style={{ height: tops[first] }} />
      {rows.slice(first, end).map((row, index) => (
        <MeasuredRow key={keys[first + index]} row={row} id={keys[first + index]!} onHeight={measured} />
      ))}
      <View style={{ height: tops[seen]! - tops[end]! }} />
    </>
  );
}

const MeasuredRow = memo(function MeasuredRow({
  row,
  id,
  onHeight,
}: {
  row: Row;
  id: string;
  onHeight: (id: string, height: number) => void;
}) {
  return (
    <View onLayout={(event: LayoutChangeEvent) => onHeight(id, event.nativeEvent.layout.height)}>{row}</View>
  );
});
