import { Button } from './widgets/Button';
import { Empty } from './widgets/Empty';
import { Notice } from './widgets/Notice';

export interface AndroidListStatusProps {
  loading: boolean;
  error: string;
  /** Records on show. */
  count: number;
  total: number;
  /** What the list holds, and the word it's counted in. */
  name: string;
  unit: string;
  emptyMessage: string;
  onRetry: () => void;
}

export function AndroidListStatus(list: AndroidListStatusProps) {
  const { loading, error, count, total, name, unit, emptyMessage, onRetry } = list;
  if (loading) return <Notice>{count > 0 ? '正在更新，以下为上次加载的内容' : `正在加载${name}…`}</Notice>;
  if (error)
    return (
      <>
        <Notice danger>{error}</Notice>
        {count > 0 && <Notice>刷新未完成，以下为上次加载的内容</Notice>}
        <Button title="重新加载" variant="light" onPress={onRetry} />
      </>
    );
  return (
    <>
      <Notice>{`共 ${total} ${unit} · 当前显示 ${count} ${unit} · 每批 10 ${unit}`}</Notice>
      {count === 0 && <Empty>{emptyMessage}</Empty>}
    </>
  );
}
