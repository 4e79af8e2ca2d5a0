import { TextInput } from 'react-native';

export const isTextInputFocused = () => TextInput.State.currentlyFocusedInput() != null;
