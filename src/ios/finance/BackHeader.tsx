import { Button, Header } from '../../ui/widgets';

export function BackHeader({ onBack, ...titles }: { eyebrow: string; title: string; onBack: () => void }) {
  return <Header {...titles} action={<Button title="返回" variant="light" onPress={onBack} />} />;
}
