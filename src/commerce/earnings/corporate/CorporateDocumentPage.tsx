import { Image } from 'react-native';

import { Button, Card, Pager } from '../../../ui/widgets';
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
      <Pager
        name="材料"
        hasPrevious={page > 0}
        hasNext={page + 1 < pageCount}
        onPrevious={() => onTurn(documentId, page - 1)}
        onNext={() => onTurn(documentId, page + 1)}
      />
      <Button title="关闭材料预览" variant="light" onPress={onClose} />
    </Card>
  );
}
