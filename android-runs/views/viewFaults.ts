import { reactNativeSource } from '../native/reactNativeSource';
import { isField, isRawText, isText, textOf, type View } from './view';

function androidEnum(name: string): string[] {
  const source = reactNativeSource(
    'ReactAndroid/src/main/java/com/facebook/react/uimanager/ReactAccessibilityDelegate.kt',
  );
  const members = new RegExp(`enum class ${name} \\{([^;]+);`).exec(source)?.[1]?.match(/\w+/g);
  if (!members) throw new Error(`React Native no longer lists its roles in '${name}'.`);
  return members.map((member) => member.toLowerCase());
}

const oneOf = (words: string[]) => new RegExp(`^(${words.join('|')})$`);
const LENGTH =
  /^(width|height|(min|max)(Width|Height)|flexBasis|top|left|right|bottom|(margin|padding)\w*|\w*[gG]ap|fontSize|lineHeight|border\w*(Width|Radius))$/;

/** The props whose names Android knows, but not with every text that a browser takes. */
const KNOWN_TEXTS: Partial<Record<string, RegExp>> = {
  accessibilityRole: oneOf(androidEnum('AccessibilityRole')),
  role: oneOf(androidEnum('Role')),
  position: oneOf(['absolute', 'relative', 'static']),
  display: oneOf(['flex', 'none', 'contents']),
  overflow: oneOf(['visible', 'hidden', 'scroll']),
};

const flat = (style: unknown): object =>
  Array.isArray(style) ? Object.assign({}, ...style.map(flat)) : Object(style || {});

/**
 * Whether a text that should be spoken isn't. React Native knows `aria-live` only for its views, and merges a view that
 * seems to draw nothing into its parent, live region and all. Of an alert, Android speaks only the name of the role.
 */
function isMute(view: View): boolean {
  const { role, accessibilityLiveRegion: region, collapsable } = view.props;
  if (role !== 'alert' && !region && !('aria-live' in view.props)) return false;
  return !region || (!isText(view) && collapsable !== false);
}

/** What Android would drop or crash on in this one view, or keep from the member. */
export function viewFaults(view: View): string[] {
  const faults: string[] = [];
  if (!isText(view) && !isField(view)) {
    faults.push(...view.children.filter(isRawText).map((raw) => `text outside a Text: '${textOf(raw)}'`));
  }
  const { canonical } = view.fiber.stateNode;
  if (isMute(view)) faults.push('no change is spoken here, as in a Spoken');
  if (view.name.endsWith('ScrollView') && canonical?.currentProps.keyboardShouldPersistTaps !== 'handled') {
    faults.push(
      "while the keyboard is open, a press only closes it: lacks keyboardShouldPersistTaps='handled'",
    );
  }
  // Android paints the selection as it is, right under the text.
  if (isField(view) && Number(view.props.selectionColor) >>> 24 === 0xff) {
    faults.push('selected text stands on a solid colour');
  }
  const knownStyles = canonical?.viewConfig.validAttributes.style;
  for (const [name, value] of Object.entries(flat(canonical?.currentProps.style))) {
    if (knownStyles && value != null && !knownStyles[name]) faults.push(`Android has no style '${name}'`);
  }
  for (const [name, value] of Object.entries(view.props)) {
    const known = KNOWN_TEXTS[name] ?? (LENGTH.test(name) ? /^(auto|-?[\d.]+%)$/ : undefined);
    if (typeof value === 'string' && known?.test(value) === false) {
      faults.push(`Android doesn't know ${name}: '${value}'`);
    }
  }
  return faults.map((fault) => `${fault} (${view.name} in ${ownersOf(view)})`);
}

/** The nearest components around a view, by which to find it in the code. */
function ownersOf({ fiber }: View): string {
  const names: string[] = [];
  for (let owner = fiber.return; owner && names.length < 4; owner = owner.return) {
    const name = typeof owner.type === 'function' ? owner.type.name : '';
    if (name && !/^(View|Text|Pressable|ScrollView)/.test(name)) names.push(name);
  }
  return names.join(' < ');
}
