import { Image } from 'react-native';

import { Button, ButtonRow, Card } from '../../../ui/widgets';
import { Line } from '../cardParts';
import type { ShownPage } from './createDocumentPreview';

interface CorporateDocumentPageProps {
  shown: ShownPage;
  onTurn: (documentId: string, index: number) => void;
  onClose: () => void;
}

export function CorporateDocumentPage({ shown, onTurn, onClose }: CorporateDocumentPageProps) {
  const { documentId, page, pageCount, width, height, image } = shown;
  return (
    <Card>
      <Image
        source={{ uri: `data:image/png;base64,${image}` }}
        resizeMode="contain"
        style={{ width: '100%', aspectRatio: width / height }}
        accessibilityLabel={`企业材料第${page + 1}页`}
        testID="corporate-document-page"
        onError={onClose}
      />
      <Line faint>{`第 ${page + 1} / ${pageCount} 页`}</Line>
      <ButtonRow>
        <Button
          title="上一页材料"
          variant="light"
          disabled={page === 0}
          onPress={() => onTurn(documentId, page - 1)}
        />
        <Button
          title="下一页材料"
          variant="light"
          disabled={page + 1 === pageCount}
          onPress={() => onTurn(documentId, page + 1)}
        />
      </ButtonRow>
      <Button title="关闭材料预览" variant="light" onPress={onClose} />
    </Card>
  );
}
