import { useContext, type ComponentProps } from 'react';
import { SafeAreaInsetsContext, SafeAreaView, type EdgeInsets } from 'react-native-safe-area-context';

const none: EdgeInsets = { top: 0, right: 0, bottom: 0, left: 0 };

/** The room that the phone's own bars take. A widget drawn by itself, without the app around it, has all of it. */
export function useInsets(): EdgeInsets {
  return useContext(SafeAreaInsetsContext) ?? none;
}

/** A view that keeps clear of the phone's own bars at these edges. */
export function SafeArea(props: ComponentProps<typeof SafeAreaView>) {
  return (
    <SafeAreaInsetsContext.Provider value={useInsets()}>
      <SafeAreaView {...props} />
    </SafeAreaInsetsContext.Provider>
  );
}
