import { useCallback, useId, useState } from 'react';
import { View } from 'react-native';

import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { useLatest } from '../../navigation/useLatest';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { keyboard } from '../../platform/keyboard';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens } from '../../ui/tokens';
import { Button, ChoiceRow, Empty, Field, Header, Notice, Screen } from '../../ui/widgets';
import { cardScreens } from '../plaza/plazaItem';
import { areResultsShown, isSearchUsable, MAX_QUERY_LENGTH } from './createSearch';
import { type SearchResult, searchTabs } from './searchPage';
import { SearchResultCard } from './SearchResultCard';
import { useSearch } from './useSearch';

export interface AndroidSearchProps {
  accountId: string;
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
}

/** Finds posts, activities, courses, communities and members. Whoever the member is now, their search is new. */
export function AndroidSearchScreen({ accountId, token, access, navigate }: AndroidSearchProps) {
  const { contextVersion, currentCommunity } = access ?? {};
  const identity = JSON.stringify([accountId, token, contextVersion, currentCommunity?.communityId]);
  return (
    <OpaqueRenderScope identity={identity}>
      <SearchScreen token={token} navigate={navigate} />
    </OpaqueRenderScope>
  );
}

const screens = { ...cardScreens, community: 'community', user: 'author' } as const;

function SearchScreen({ token, navigate }: Pick<AndroidSearchProps, 'token' | 'navigate'>) {
  const { search, state } = useSearch(token);
  const { isOpen, query, tab, count, items, total, loading, loadingMore, isStale, error } = state;
  const [typed, setTyped] = useState('');
  const id = useId();
  const styles = useStyles();

  const isUsable = isSearchUsable(state);
  const isShown = areResultsShown(state);
  const results = isShown ? items : [];
  const shown = useLatest(results);
  const open = useCallback(
    (result: SearchResult) => {
      if (shown.current.includes(result)) navigate(screens[result.kind], result.id);
    },
    [shown, navigate],
  );
  const type = (text: string) => {
    if (!isUsable) return;
    setTyped(text);
    if (!text.trim()) search.clear();
  };
  const submit = () => {
    keyboard.dismiss();
    search.submit(typed);
  };
  const message = state.advice || error;

  return (
    <View style={styles.page}>
      {/* Outside the page that scrolls: other words and kinds are always at hand, and typing goes on while it changes. */}
      <View style={styles.controls}>
        <Header
          eyebrow="SEARCH"
          title="全局搜索"
          action={<Button title="返回" variant="light" onPress={() => isOpen && navigate('plaza')} />}
        />
        <View style={styles.question}>
          <Field
            accessibilityLabel="搜索关键词"
            placeholder="搜索内容、社群、用户"
            value={typed}
            onChangeText={type}
            maxLength={MAX_QUERY_LENGTH}
            editable={isUsable}
            returnKeyType="search"
            onSubmitEditing={submit}
            style={styles.field}
          />
          <View style={styles.submit}>
            <Button title="搜索" disabled={!isUsable} onPress={submit} />
          </View>
        </View>
        <ChoiceRow
          tone="raised"
          choices={searchTabs.map((one) => ({ ...one, spokenLabel: `搜索${one.label}` }))}
          selected={tab}
          disabled={!isUsable}
          onSelect={search.choose}
        />
      </View>
      <Screen
        virtualized
        androidCompact
        androidScrollKey={isShown ? `search:${id}:${tab}:${count}` : undefined}
        refreshing={loading}
        onRefresh={query && isUsable ? search.refresh : undefined}
        loadingMore={loadingMore}
        moreError={state.moreError}
        onEndReached={isShown && items.length < total ? search.loadMore : undefined}
      >
        {isStale && !error && <Notice>正在更新搜索结果…</Notice>}
        {message !== '' && <Notice danger>{message}</Notice>}
        {error !== '' && <Button title="重新搜索" disabled={!isUsable} onPress={submit} />}
        {!query && <Empty>输入关键词后搜索</Empty>}
        {query !== '' && isShown && items.length === 0 && <Empty>没有匹配结果</Empty>}
        {results.map((result) => (
          <SearchResultCard key={`${result.kind}:${result.id}`} result={result} onPress={open} />
        ))}
      </Screen>
    </View>
  );
}

const useStyles = paletteStyles((palette) => ({
  page: { flex: 1, backgroundColor: palette.background },
  controls: {
    width: '100%',
    maxWidth: socialTokens.contentMaxWidth,
    alignSelf: 'center',
    paddingTop: 4,
    paddingHorizontal: socialTokens.spacing.gutter,
  },
  question: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  field: { flex: 1, minWidth: 0, marginBottom: 0 },
  // A button keeps a distance to what stands above it, and here nothing does.
  submit: { marginTop: -10 },
}));
