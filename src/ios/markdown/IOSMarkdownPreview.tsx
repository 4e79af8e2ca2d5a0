import { useMemo, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { links } from '../../platform/links';
import { useIOSDesign } from '../../ui/ios/design';
import { isSafeMarkdownUrl, type MarkdownSpan, parseMarkdown } from './parseMarkdown';

export function IOSMarkdownPreview({ source }: { source: string }) {
  const { colors, typography, radius } = useIOSDesign().theme;
  const { blocks, truncated } = useMemo(() => parseMarkdown(source), [source]);
  const [linkError, setLinkError] = useState('');

  function open(url: string): void {
    if (!isSafeMarkdownUrl(url)) return;
    setLinkError('');
    links.open(url).catch(() => setLinkError('暂时无法打开链接，请检查网络后重试'));
  }

  const drawSpan = (span: MarkdownSpan, place: number) =>
    span.kind === 'link' ? (
      <Text
        key={place}
        role="link"
        aria-label={`${span.text}，打开外部链接`}
        onPress={() => open(span.url)}
        style={[styles.link, { color: colors.accent }]}
      >
        {span.text}
      </Text>
    ) : (
      <Text key={place} style={span.kind === 'strong' && styles.strong}>
        {span.text}
      </Text>
    );

  const secondary = { color: colors.secondaryText };
  return (
    <View style={[styles.panel, { backgroundColor: colors.raised, borderRadius: radius.control }]}>
      {source === '' && <Text style={[typography.body, secondary]}>暂无预览内容</Text>}
      {blocks.map(({ kind, spans }, line) => (
        <Text
          key={line}
          selectable
          style={[
            kind === 'heading' ? typography.headline : typography.body,
            { color: colors.text },
            kind === 'quote' && [styles.quote, secondary, { borderLeftColor: colors.accent }],
          ]}
        >
          {kind === 'list' && '• '}
          {spans.map(drawSpan)}
        </Text>
      ))}
      {truncated && (
        <Text style={[typography.footnote, secondary]}>
          预览最多显示前 200 段、50000 字，原文仍完整保留。
        </Text>
      )}
      {linkError !== '' && (
        <Text role="alert" style={[typography.footnote, { color: colors.danger }]}>
          {linkError}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { padding: 12, gap: 8 },
  quote: { borderLeftWidth: 3, paddingLeft: 12 },
  strong: { fontWeight: '700' },
  link: { textDecorationLine: 'underline' },
});
