import { RefreshControl, type RefreshControlProps } from 'react-native';

/** What a scroll view takes as its refresh control. */
export function PullToRefresh(props: RefreshControlProps) {
  return <RefreshControl {...props} />;
}
