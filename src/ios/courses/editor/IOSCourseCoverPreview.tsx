/*
 * Previews a course cover and says in words how the loading went. The outer component picks the
 * address and counts reloads, and the inner one holds the state of a single picture. A reload
 * raises the count, which changes the scope's identity, so the inner one begins again at
 * 'loading'.
 */
import { useState } from 'react';
import { Image, StyleSheet, Text, View } from 'react-native';

import { OpaqueRenderScope } from '../../../navigation/useOpaqueRenderKey';
import { safeAttachmentUrl } from '../../../social/attachments/attachmentUrl';
import { useIOSRouteFocus } from '../../../ui/ios/routeContext';
import { useDisplayUri } from '../../../ui/useDisplayUri';
import { Button } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { isLocalFile } from './drafts/courseCoverDraft';

interface CoverProps {
  url?: string | null;
  /** A file on the phone, which goes before the course's own cover. */
  localUri?: string | null;
  scopeKey: string;
}

export function IOSCourseCoverPreview({ url, localUri, scopeKey }: CoverProps) {
  const { footnote } = useTextStyles();
  const [reloads, setReloads] = useState(0);
  // This hook and the two above run before any return, which keeps their order the same in each
  // render. Losing focus removes the picture, so coming back loads it anew.
  if (!useIOSRouteFocus().focused) return null;
  // A localUri that isn't a local file gives false and doesn't fall back to url; the sentence
  // below is shown instead.
  const address = localUri ? isLocalFile(localUri) && localUri : safeAttachmentUrl(url);
  if (!address) {
    return (
      <Text style={footnote}>
        {url || localUri ? '封面暂时无法预览，请检查图片或重新上传' : '尚未选择课程封面'}
      </Text>
    );
  }
  // Each picture has a state of its own, so that an older one can't report for it.
  return (
    <OpaqueRenderScope identity={JSON.stringify([scopeKey, url, localUri, reloads])}>
      <Cover address={address} onReload={() => setReloads(reloads + 1)} />
    </OpaqueRenderScope>
  );
}

function Cover({ address, onReload }: { address: string; onReload: () => void }) {
  const { footnote } = useTextStyles();
  const [state, setState] = useState<'loading' | 'loaded' | 'error'>('loading');
  // Made once, so the picture keeps the same two handlers through every render.
  const [events] = useState({ onLoad: () => setState('loaded'), onError: () => setState('error') });
  const uri = useDisplayUri(address);
  const isLocal = isLocalFile(address);
  const lines = {
    loading: '正在加载封面…',
    error: '封面加载失败，请检查网络或图片后重试',
    loaded: isLocal ? '仅预览本机所选图片，上传和保存结果请查看下方提示' : '当前封面预览，不代表课程已发布',
  };
  // While uri is undefined there's no picture and the line still says loading. After an error the
  // picture is taken away, and the button starts the next try.
  return (
    <View style={styles.stack}>
      {uri !== undefined && state !== 'error' && (
        <Image
          {...events}
          source={{ uri }}
          aria-label={isLocal ? '本机课程封面预览' : '课程封面预览'}
          resizeMode="contain"
          style={styles.picture}
        />
      )}
      <Text aria-live="polite" style={footnote}>
        {lines[state]}
      </Text>
      {state === 'error' && <Button title="重新加载封面" variant="light" onPress={onReload} />}
    </View>
  );
}

const styles = StyleSheet.create({ stack: { gap: 8 }, picture: { width: '100%', aspectRatio: 1.8 } });
