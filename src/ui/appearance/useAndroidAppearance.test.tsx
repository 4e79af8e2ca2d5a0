/*
 * Follows the hook through loading, a saved change and a change on the phone, and checks that the
 * colour scheme goes along with the look.
 */
import { act, render } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { setAccessibility } from '../../platform/accessibility.node';
import { colourScheme } from '../../platform/colourScheme';
import { useAndroidAppearance } from './useAndroidAppearance';

test('the look follows a change at once, and the phone takes its colour scheme from it', async () => {
  let appearance!: ReturnType<typeof useAndroidAppearance>;
  function Reader() {
    // Reassigned on every render, so the checks below read the latest look.
    appearance = useAndroidAppearance();
    return null;
  }
  render(<Reader />);
  expect(colourScheme.current()).toBe('light');
  await vi.waitFor(() => expect(appearance.loaded).toBe(true));
  expect(appearance.magic).toBe(true);
  // Goldglass counts as a dark look.
  expect(colourScheme.current()).toBe('dark');

  await act(() => appearance.update({ style: 'light' }));
  expect(appearance.palette.background).toBe('#FFFFFF');
  expect(colourScheme.current()).toBe('light');

  act(() => setAccessibility('reduceMotion', true));
  // The phone's flag shows in the resolved value, while the user's own preference stays false.
  expect(appearance).toMatchObject({ reduceMotion: true, preferences: { reduceMotion: false } });
});
