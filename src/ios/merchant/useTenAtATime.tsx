import { type ReactNode, useState } from 'react';

import { SpacedButton } from '../../ui/widgets';

/** Draws the first ten of a list that is held whole, and a button for ten more. The count outlasts a new read. */
export function useTenAtATime(moreTitle: string) {
  const [count, setCount] = useState(10);
  return <Item,>(items: readonly Item[], draw: (item: Item) => ReactNode) => (
    <>
      {items.slice(0, count).map(draw)}
      {count < items.length && (
        <SpacedButton title={moreTitle} variant="light" onPress={() => setCount(count + 10)} />
      )}
    </>
  );
}
