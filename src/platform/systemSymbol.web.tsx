import { type AndroidSymbol, type SFSymbol, SymbolView } from 'expo-symbols';

import type { SystemSymbolProps } from './systemSymbolProps';

/** A browser draws the nearest symbol of the package's font. */
const nearest: Partial<Record<SFSymbol, AndroidSymbol>> = {
  'arrow.uturn.backward': 'undo',
  bag: 'shopping_bag',
  bell: 'notifications',
  bookmark: 'bookmark',
  'bubble.right': 'chat_bubble',
  calendar: 'calendar_month',
  'checkmark.circle.fill': 'check_circle',
  'chevron.down': 'keyboard_arrow_down',
  'chevron.left': 'chevron_left',
  'chevron.right': 'chevron_right',
  creditcard: 'credit_card',
  'doc.text': 'description',
  ellipsis: 'more_horiz',
  'exclamationmark.circle': 'error',
  gearshape: 'settings',
  heart: 'favorite',
  'lock.shield': 'shield_lock',
  magnifyingglass: 'search',
  'person.2': 'group',
  'person.crop.circle': 'account_circle',
  'play.fill': 'play_arrow',
  'play.rectangle': 'smart_display',
  'slider.horizontal.3': 'tune',
  'square.and.arrow.up': 'ios_share',
  'square.and.pencil': 'edit_square',
  'square.grid.2x2': 'grid_view',
  xmark: 'close',
};

export function SystemSymbol({ name, color, ...symbol }: SystemSymbolProps) {
  return <SymbolView {...symbol} name={{ web: nearest[name] }} tintColor={color} />;
}
