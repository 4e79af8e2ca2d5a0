import { useRef, useState } from 'react';
import { View } from 'react-native';

import { useReading } from '../../../core/useReading';
import { useListTop } from '../../../ui/pageSight';
import { Button, Notice, Pager, SectionTitle } from '../../../ui/widgets';
import { CardGap } from '../../orders/CardLine';
import { LAST_HISTORY_PAGE } from '../corporate/corporateHistory';
import { Line } from '../cardParts';
import type { BlockProps } from './earningsBlocks';
import { ReadBlock } from './ReadBlock';
import { CorporateHistoryRecord } from './withdrawalCards';

interface HistoryProps extends BlockProps {
  /** Opens the panel in which a withdrawal is carried on. */
  onEnter: (withdrawalId: string) => void;
}

export function CorporateHistory(props: HistoryProps) {
  const { client, revision } = props;
  const [openId, setOpenId] = useState<string | null>(null);
  const [isTurning, setTurning] = useState(false);
  const [top, showTop] = useListTop();
  const asked = useRef({ page: 1, revision });
  const reading = useReading([client, revision], {
    read(signal) {
      const { page, revision: askedFor } = asked.current;
      return client.corporateWithdrawalsPage(askedFor === revision ? page : 1, signal);
    },
    failure: '企业历史读取失败，请重新加载',
  });
  const ask = (page: number) => void (asked.current = { page, revision });
  async function turnTo(page: number): Promise<void> {
    ask(page);
    setTurning(true);
    await reading.refresh();
    setTurning(false);
    showTop();
  }

  if (openId) return <CorporateHistoryDetail {...props} id={openId} onBack={() => setOpenId(null)} />;
  return (
    <ReadBlock
      reading={{ ...reading, reload: () => (ask(1), reading.reload()) }}
      waiting="正在读取企业历史…"
      retry="重新加载企业历史"
    >
      {({ items, total, page, pageCount }) => (
        <>
          <View ref={top} collapsable={false}>
            <CardGap />
          </View>
          <Line faint>{`共 ${total} 条企业记录 · 第 ${page} / ${pageCount} 页`}</Line>
          {total === 0 && <Notice>暂无企业提现记录</Notice>}
          {items.map((record) => (
            <CorporateHistoryRecord key={record.id} record={record} onOpen={() => setOpenId(record.id)} />
          ))}
          <Pager
            name="企业记录"
            hasPrevious={page > 1}
            hasNext={page < Math.min(pageCount, LAST_HISTORY_PAGE)}
            disabled={isTurning}
            onPrevious={() => void turnTo(page - 1)}
            onNext={() => void turnTo(page + 1)}
          />
        </>
      )}
    </ReadBlock>
  );
}

function CorporateHistoryDetail(props: HistoryProps & { id: string; onBack: () => void }) {
  const { client, revision, id, onBack, onEnter } = props;
  const reading = useReading([client, revision, id], {
    read: (signal) => client.corporateWithdrawalSummary(id, signal),
    failure: '信息读取失败',
  });
  return (
    <>
      <SectionTitle>企业提现原申请</SectionTitle>
      <Button title="返回企业历史" variant="light" onPress={onBack} />
      <CardGap />
      <ReadBlock reading={reading} waiting="正在读取企业原申请…" retry="重新读取企业原申请">
        {(record) => (
          <>
            <CorporateHistoryRecord record={record} />
            <Button title="进入原单处理" variant="light" onPress={() => onEnter(id)} />
          </>
        )}
      </ReadBlock>
    </>
  );
}
