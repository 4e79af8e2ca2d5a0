import { useLayoutEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';

import { useScoped } from '../../core/currentness/useScoped';
import { useViewState } from '../../core/useController';
import type { AccessContext } from '../../navigation/access';
import { Button, Card, Notice } from '../../ui/widgets';
import { useStay } from '../useStay';
import { useTextStyles } from '../useTextStyles';
import { createSearchDiscovery } from './createSearchDiscovery';

export interface IOSSearchDiscoveryProps {
  token: string;
  access: AccessContext | null;
  visible: boolean;
  onSelect: (term: string) => void;
}

export function IOSSearchDiscovery({ token, access, visible, onSelect }: IOSSearchDiscoveryProps) {
  const text = useTextStyles();
  const discovery = useScoped([token, access?.userId, access?.contextVersion], createSearchDiscovery);
  const { data, loading, clearing, cleared, error } = useViewState(discovery);
  const stay = useStay(token, [discovery], { wanted: visible && token !== '' && Boolean(access?.userId) });
  useLayoutEffect(() => discovery.open(stay), [discovery, stay]);
  if (!stay.active) return null;

  const termButton = (term: string) => (
    <Button
      title={term}
      variant="light"
      disabled={clearing}
      onPress={() => discovery.isUsable() && onSelect(term)}
    />
  );

  return (
    <Card>
      <Text role="heading" style={text.headline}>
        最近搜索
      </Text>
      {loading && <Text style={text.footnote}>正在加载搜索推荐…</Text>}
      {data && (
        <>
          <View style={styles.terms} testID="recent-searches">
            {data.history.map((term, place) => (
              <View key={place} style={styles.term}>
                {termButton(term)}
              </View>
            ))}
          </View>
          {data.history.length > 0 ? (
            <Button
              title="清除最近搜索"
              variant="light"
              disabled={clearing}
              onPress={discovery.clearHistory}
            />
          ) : (
            <Text style={text.footnote}>还没有最近搜索</Text>
          )}
          <Text role="heading" style={[text.headline, styles.popular]}>
            热门搜索
          </Text>
          <View style={styles.terms}>
            {data.popular.map(({ query, searchCount }, place) => (
              <View key={place} style={styles.term}>
                {termButton(query)}
                <Text style={[text.footnote, styles.count]}>{`${searchCount} 次搜索`}</Text>
              </View>
            ))}
          </View>
          {data.popular.length === 0 && <Text style={text.footnote}>暂时没有热门搜索</Text>}
        </>
      )}
      {cleared && <Notice>最近搜索已清除</Notice>}
      {error !== '' && (
        <>
          <Notice danger>{error}</Notice>
          <Button
            title="重新加载搜索推荐"
            variant="light"
            disabled={loading || clearing}
            onPress={discovery.load}
          />
        </>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({
  terms: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 },
  term: { maxWidth: '100%' },
  popular: { marginTop: 20 },
  count: { textAlign: 'center' },
});
