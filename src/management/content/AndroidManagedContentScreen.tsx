import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import type { Navigate } from '../../navigation/routes';
import { SceneLayer } from '../../navigation/SceneLayer';
import { useAndroidLocalBack } from '../../navigation/useAndroidLocalBack';
import { useLatest } from '../../navigation/useLatest';
import { OpaqueRenderScope } from '../../navigation/useOpaqueRenderKey';
import { AndroidExistingPostEditor } from '../../publishing/edit/AndroidExistingPostEditor';
import { AndroidSubpageHeader } from '../../ui/pageChrome';
import { Screen } from '../../ui/widgets';
import { ContentDetail, contentRows } from './contentRows';
import type { ManagedContentKind } from './managedContentPage';
import { useManagedContentJourney } from './useManagedContentJourney';

export interface ManagedContentProps {
  accountId: string;
  token: string;
  communityId: string;
  contextVersion: string;
  onBack: () => void;
  onReports: () => void;
  /** With it, a post is edited over the list; without it, `onEdit` is asked. */
  navigate?: Navigate;
  onEdit?: (postId: string) => void;
  /** With it, the reports open over the list; without it, `onReports` is asked. */
  renderReports?: (close: () => void) => ReactNode;
}

export function AndroidManagedContentScreen(props: ManagedContentProps) {
  const { accountId, token, communityId, contextVersion } = props;
  return (
    <OpaqueRenderScope identity={[accountId, token, communityId, contextVersion].join(':')}>
      <ContentWorkspace {...props} />
    </OpaqueRenderScope>
  );
}

function ContentWorkspace(props: ManagedContentProps) {
  const [kind, setKind] = useState<ManagedContentKind>('posts');
  return <ContentList key={kind} {...props} kind={kind} onKind={setKind} />;
}

interface ContentListProps extends ManagedContentProps {
  kind: ManagedContentKind;
  onKind: (kind: ManagedContentKind) => void;
}

function ContentList(props: ContentListProps) {
  const { accountId, token, communityId, contextVersion, kind, navigate, onEdit, renderReports } = props;
  const journey = useManagedContentJourney({ accountId, token, communityId, kind });
  const { ready } = journey;
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [layer, setLayer] = useState<'reports' | { postId: string } | null>(null);
  const selected = journey.items.find(({ id }) => id === selectedId);
  const editedId = layer === 'reports' ? undefined : layer?.postId;

  // The editor reads the post itself, so it stays when newer posts push the row off the list.
  const isGone = journey.accessDenied || (ready && !layer && selectedId !== null && !selected);
  useEffect(() => {
    if (!isGone) return;
    setSelectedId(null);
    setLayer(null);
  }, [isGone]);

  // A layer may close after a question, by when the app has been away and the list is another.
  const latest = useLatest(journey);
  function closeLayer(): void {
    setLayer(null);
    latest.current.refresh();
  }
  useAndroidLocalBack('management', layer === 'reports' || (!layer && selectedId !== null), () =>
    layer ? closeLayer() : setSelectedId(null),
  );

  function whenReady(act: () => void): void {
    if (ready && journey.isCurrent()) act();
  }
  const edit = (postId: string) => whenReady(() => (navigate ? setLayer({ postId }) : onEdit?.(postId)));
  const isEditable = kind === 'posts' && selected?.status !== 'deleted' && !!(navigate ?? onEdit);
  const place = [
    'managed-content',
    accountId,
    token,
    communityId,
    contextVersion,
    kind,
    selectedId ?? 'list',
  ];

  return (
    <View style={styles.layers}>
      {editedId !== undefined && navigate && (
        <SceneLayer visible={ready}>
          <AndroidExistingPostEditor
            token={token}
            postId={editedId}
            navigate={navigate}
            // A suspended editor can't be left, so a failed reload mustn't suspend it.
            suspended={!ready && journey.error === ''}
            expectedScope={{ accountId, communityId }}
            onBack={closeLayer}
          />
        </SceneLayer>
      )}
      {layer === 'reports' && <SceneLayer visible={ready}>{renderReports?.(closeLayer)}</SceneLayer>}
      <SceneLayer visible={!layer || !ready}>
        <Screen
          androidCompact
          virtualized
          androidScrollKey={place.join(':')}
          androidScrollReady={ready}
          refreshing={journey.loading}
          loadingMore={journey.loadingMore}
          onRefresh={journey.refresh}
          pullable={selectedId === null}
          onEndReached={selectedId === null && journey.hasMore ? journey.loadMore : undefined}
        >
          <AndroidSubpageHeader
            title={selected ? '内容记录' : '内容管理'}
            backLabel={selected ? '返回内容列表' : '返回社群管理'}
            onBack={() => (selectedId === null ? props.onBack() : setSelectedId(null))}
          />
          {selected ? (
            <ContentDetail item={selected} onEdit={isEditable ? () => edit(selected.id) : undefined} />
          ) : (
            contentRows({
              journey,
              kind,
              onKind: props.onKind,
              onSelect: (id) => whenReady(() => setSelectedId(id)),
              onReports: () => whenReady(() => (renderReports ? setLayer('reports') : props.onReports())),
            })
          )}
        </Screen>
      </SceneLayer>
    </View>
  );
}

const styles = StyleSheet.create({ layers: { flex: 1 } });
