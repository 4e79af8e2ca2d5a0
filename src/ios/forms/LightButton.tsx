import { SpacedButton } from '../../ui/widgets';

export function LightButton(props: { title: string; disabled: boolean; onPress: () => void }) {
  return <SpacedButton variant="light" {...props} />;
}
