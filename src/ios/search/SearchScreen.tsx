import { useState } from 'react';
import { Text } from 'react-native';

import { withPageParams } from '../../core/paging/pages';
import { usePagedList } from '../../core/paging/usePagedList';
import type { AccessContext } from '../../navigation/access';
import type { Navigate } from '../../navigation/routes';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { MAX_QUERY_LENGTH } from '../../social/search/createSearch';
import { searchLabel, type SearchResult, type SearchTab, searchTabs } from '../../social/search/searchPage';
import { Button, Card, ChoiceRow, Empty, Field, Header, Notice, Screen } from '../../ui/widgets';
import { useStay } from '../useStay';
import { useTextStyles } from '../useTextStyles';
import { IOSSearchDiscovery } from './IOSSearchDiscovery';
import { isSearchTerm, readSearchResults, resultScreens } from './searchReplies';

export interface SearchScreenProps {
  token: string;
  access: AccessContext | null;
  navigate: Navigate;
}

/** The search with recent and popular terms. */
export function SearchScreen(props: SearchScreenProps) {
  return (
    <OpaqueRenderScope identity={JSON.stringify([props.token, props.access?.userId])}>
      <Search {...props} />
    </OpaqueRenderScope>
  );
}

const identify = ({ kind, id }: SearchResult) => `${kind}:${id}`;

function Search({ token, access, navigate }: SearchScreenProps) {
  const text = useTextStyles();
  const [typed, setTyped] = useState('');
  const [query, setQuery] = useState('');
  const [tab, setTab] = useState<SearchTab>('all');
  const [message, setMessage] = useState('');
  const isAsked = query !== '';
  const scopeKey = JSON.stringify([access?.contextVersion, access?.communities, query, tab]);
  const { active, isCurrent, send } = useStay(token, [scopeKey], { wanted: isAsked });
  const list = usePagedList<SearchResult>({
    scopeKey,
    identify,
    paused: !active,
    replaceOnRefresh: true,
    async loadPage(page, pageSize, signal) {
      const path = withPageParams(`/search?q=${encodeURIComponent(query)}&type=${tab}`, page, pageSize);
      return readSearchResults(await send(path, { signal }));
    },
  });

  function submit(input: string): void {
    const words = input.trim();
    if (!isSearchTerm(words)) return setMessage('请输入 2 至 80 字关键词');
    setMessage('');
    if (words === query) list.refresh();
    else setQuery(words);
  }

  const controls = (
    <>
      <Header eyebrow="SEARCH" title="搜索" />
      <Field
        accessibilityLabel="搜索关键词"
        placeholder="搜索内容、社群与用户"
        value={typed}
        onChangeText={(input) => {
          setTyped(input);
          if (!input.trim()) setQuery('');
        }}
        maxLength={MAX_QUERY_LENGTH}
        returnKeyType="search"
        onSubmitEditing={() => submit(typed)}
      />
      <Button title="搜索" onPress={() => submit(typed)} />
      <ChoiceRow
        layout="chips"
        choices={searchTabs.map((one) => ({ ...one, spokenLabel: `搜索${one.label}` }))}
        selected={tab}
        onSelect={setTab}
      />
      <IOSSearchDiscovery
        token={token}
        access={access}
        visible={!isAsked}
        onSelect={(term) => {
          setTyped(term);
          submit(term);
        }}
      />
    </>
  );

  return (
    <Screen
      virtualized
      keptAbove={controls}
      refreshing={isAsked && list.loading}
      onRefresh={list.refresh}
      pullable={isAsked}
      loadingMore={list.loadingMore}
      moreError={list.moreError}
      onEndReached={list.loadMore}
    >
      {message !== '' && <Notice>{message}</Notice>}
      {list.refreshError !== '' && (
        <>
          <Notice danger>{list.refreshError}</Notice>
          <Button title="重新搜索" variant="light" onPress={list.retry} />
        </>
      )}
      {!isAsked && <Empty>输入关键词后搜索，不会自动读取私人资料。</Empty>}
      {isAsked && list.loading && <Notice>正在搜索…</Notice>}
      {list.loaded && !list.loading && !list.error && list.items.length === 0 && (
        <Empty>没有找到匹配结果</Empty>
      )}
      {list.visibleItems.map((result) => (
        <Card
          key={identify(result)}
          onPress={() => isCurrent() && navigate(resultScreens[result.kind], result.id)}
          testID="search-result"
        >
          <Text style={text.accent}>{searchLabel(result.kind)}</Text>
          <Text style={text.headline}>{result.title}</Text>
          {result.excerpt !== '' && <Text style={text.footnote}>{result.excerpt}</Text>}
        </Card>
      ))}
    </Screen>
  );
}
