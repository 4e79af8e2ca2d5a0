import { TextInput } from 'react-native';

// The browser's version of the kit knows only the older name.
export const isTextInputFocused = () => TextInput.State.currentlyFocusedField() != null;
