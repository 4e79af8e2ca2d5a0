import { Component, type ReactNode } from 'react';

import type { Route } from '../../navigation/routes';
import { Button, Notice, Screen } from '../../ui/widgets';
import { forgetFailedScreens } from './LoadedScreen';

interface ScreenBoundaryProps {
  children: ReactNode;
  /** Another one gets a try of its own. */
  route?: Route;
  /** Absent where there is no way back, as on a root tab. */
  onBack?: () => void;
}

/** A screen that fails while it's drawn, or whose code doesn't load, takes down nothing but its own layer. */
export class ScreenBoundary extends Component<ScreenBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidUpdate({ route }: ScreenBoundaryProps) {
    if (this.state.failed && route !== this.props.route) this.retry();
  }

  retry = () => {
    forgetFailedScreens();
    this.setState({ failed: false });
  };

  override render() {
    const { children, onBack } = this.props;
    if (!this.state.failed) return children;
    return (
      <Screen>
        <Notice>这个页面暂时无法显示。可以重试，其他页面不受影响。</Notice>
        <Button title="重试" onPress={this.retry} />
        {onBack && <Button title="返回" variant="light" onPress={onBack} />}
      </Screen>
    );
  }
}
