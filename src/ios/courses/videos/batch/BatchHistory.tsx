import { Text } from 'react-native';

import { Button, Notice, SectionTitle } from '../../../../ui/widgets';
import { useTextStyles } from '../../../useTextStyles';
import { IOSCoursePagedList } from '../IOSCoursePagedList';
import { assetLine } from './batchSentences';
import type { VideoBatchSection } from './useVideoBatch';
import type { VideoBatchRequest } from './videoBatchRequest';

export function BatchHistory({ batch, history }: { batch: VideoBatchSection; history: VideoBatchRequest[] }) {
  const { enabled, viewed } = batch;
  const texts = useTextStyles();
  return (
    <>
      <SectionTitle>历史上传记录</SectionTitle>
      <IOSCoursePagedList
        label="历史上传记录"
        items={history}
        enabled={enabled}
        itemKey={({ key }) => key}
        renderItem={(request, index) => (
          <>
            <Text style={texts.body}>{`历史上传记录 ${index + 1} · ${request.plan.files.length}个视频`}</Text>
            <Button
              title={`查看历史上传 ${index + 1}`}
              variant="light"
              disabled={!enabled || !request.receipt}
              onPress={() => batch.viewHistory(request)}
            />
            {!request.receipt && (
              <Notice>这批历史视频还没有确认创建上传任务，记录已保留，请联系管理员协助查看。</Notice>
            )}
            {viewed?.key === request.key &&
              viewed.receipt.items.map(({ id, asset }) => (
                <Text key={id} style={texts.footnote}>
                  {assetLine(asset)}
                </Text>
              ))}
          </>
        )}
      />
    </>
  );
}
