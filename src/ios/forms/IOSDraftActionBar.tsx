import { useRef } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useIOSActivityLease } from '../../core/currentness/useIOSActivityLease';
import { useIOSReadScope } from '../../core/currentness/useIOSReadScope';
import { useLatest } from '../../navigation/useLatest';
import { dialogs } from '../../platform/dialogs';
import type { DialogButton } from '../../platform/ports';
import { useIOSRouteFocus } from '../../ui/ios/routeContext';
import { Pressable } from '../../ui/Pressable';
import { Button } from '../../ui/widgets';
import { useTextStyles } from '../useTextStyles';
import { draftActions, type IOSDraftActionBarProps } from './draftActions';

const BUTTONS = ['draft', 'preview', 'submit'] as const;

/** The buttons under an authoring form. Each runs its action only if the form still offers that very one. */
export function IOSDraftActionBar(props: IOSDraftActionBarProps) {
  const text = useTextStyles();
  const { focused } = useIOSRouteFocus();
  const lease = useIOSActivityLease();
  const isInScope = useIOSReadScope(props.scopeKey, focused && lease.active);
  const isOff = !!props.disabled || !focused || !lease.active;
  const actions = draftActions(props);
  const latest = useLatest({ ...actions, isOff });
  const openings = useRef(0);
  const mayAct = () => isInScope() && lease.isCurrent() && !latest.current.isOff;

  function press(place: keyof typeof actions, action: () => void): void {
    const offered = [latest.current[place] ?? []].flat();
    if (mayAct() && offered.some(({ onPress, disabled }) => onPress === action && !disabled)) action();
  }

  async function openMenu(): Promise<void> {
    const { menu } = latest.current;
    if (!mayAct() || menu.length === 0) return;
    const opening = ++openings.current;
    const buttons = menu.map(({ title, destructive }): DialogButton => ({
      text: title,
      style: destructive ? 'destructive' : 'default',
    }));
    buttons.push({ text: '取消', style: 'cancel' });
    const chosen = menu[(await dialogs.show({ title: '草稿操作', dismissible: true, buttons })) ?? -1];
    if (chosen && opening === openings.current) press('menu', chosen.onPress);
  }

  return (
    <View style={styles.bar}>
      {BUTTONS.map((place) => {
        const action = actions[place];
        if (!action) return null;
        return (
          <View key={place} style={styles.place}>
            <Button
              narrow
              title={action.title}
              variant={place === 'submit' ? 'gold' : 'light'}
              disabled={isOff || action.disabled}
              onPress={() => press(place, action.onPress)}
            />
          </View>
        );
      })}
      {actions.menu.length > 0 && (
        <Pressable
          role="button"
          aria-label="更多草稿操作"
          disabled={isOff}
          onPress={() => void openMenu()}
          style={[styles.menu, isOff && styles.off]}
        >
          <Text style={text.headline}>⋯</Text>
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  bar: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  place: { flex: 1 },
  // It reaches into the page's margin, so that four characters fit on each of the three buttons.
  menu: { marginRight: -8, minWidth: 44, minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  off: { opacity: 0.45 },
});
