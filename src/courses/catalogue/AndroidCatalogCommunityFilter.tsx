import { useState } from 'react';
import { Text } from 'react-native';

import { usePagedList } from '../../core/paging/usePagedList';
import { isAccessRefusal } from '../../core/request/apiError';
import { AndroidListStatus } from '../../ui/AndroidListStatus';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { Modal } from '../../ui/Modal';
import { AndroidShellInsetsContext } from '../../ui/pageChrome';
import { Pressable } from '../../ui/Pressable';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button, Notice, Screen } from '../../ui/widgets';
import { CatalogHeader } from './CatalogHeader';
import type { CourseListFilter } from './courseListReturnState';
import type { AndroidPublicCatalogClient } from './createAndroidPublicCatalogClient';

export interface AndroidCatalogCommunityFilterProps {
  client: Pick<AndroidPublicCatalogClient, 'communities'>;
  isCurrent: () => boolean;
  /** Null for all communities. */
  selected: CourseListFilter | null;
  onSelect: (community: CourseListFilter | null) => void;
  onClose: () => void;
}

/** Narrows the catalogue to one of the member's communities, without making it the current one. */
export function AndroidCatalogCommunityFilter(props: AndroidCatalogCommunityFilterProps) {
  const { client, isCurrent, selected, onSelect, onClose } = props;
  const styles = useStyles();
  const [accessLost, setAccessLost] = useState(false);
  const list = usePagedList<CourseListFilter>({
    scopeKey: 'catalog-community-filter',
    identify: ({ id }) => id,
    async loadPage(page, pageSize, signal) {
      try {
        const reply = await client.communities(page, pageSize, signal);
        if (!signal.aborted) setAccessLost(false);
        return reply;
      } catch (error) {
        if (!signal.aborted && isAccessRefusal(error)) setAccessLost(true);
        throw error;
      }
    },
  });
  const communities = accessLost ? [] : list.visibleItems;
  const whileCurrent = (action: () => void) => () => {
    if (isCurrent()) action();
  };
  const refresh = whileCurrent(list.refresh);

  return (
    <Modal
      aria-label="筛选社群"
      statusBarTranslucent
      navigationBarTranslucent
      animationType="slide"
      onRequestClose={onClose}
    >
      <AndroidShellInsetsContext.Provider value={false}>
        <Screen
          virtualized
          androidCompact
          stickyHeader={<CatalogHeader title="筛选社群" backLabel="关闭筛选" onBack={onClose} />}
        >
          <Notice>仅筛选列表，不切换当前社群。可选择已加入的社群，或查看全部社群的内容。</Notice>
          <Button
            title="全部社群"
            variant={selected ? 'light' : 'dark'}
            selected={!selected}
            onPress={whileCurrent(() => onSelect(null))}
          />
          <AndroidListStatus
            {...list}
            error={accessLost ? list.error : list.refreshError}
            count={communities.length}
            name="已加入的社群"
            unit="个"
            emptyMessage="暂无已加入的社群，仍可查看全部社群"
            onRetry={refresh}
          />
          {communities.map((community) => {
            const isSelected = community.id === selected?.id;
            return (
              <Pressable
                key={community.id}
                role="radio"
                aria-label={`筛选 ${community.name}`}
                aria-checked={isSelected}
                onPress={whileCurrent(() => onSelect(community))}
                style={({ pressed }) => [styles.community, pressed && styles.pressed]}
              >
                <Text style={[styles.name, isSelected && styles.selected]}>
                  {`${isSelected ? '●' : '○'} ${community.name}`}
                </Text>
              </Pressable>
            );
          })}
          {!accessLost && list.moreError !== '' && <Notice danger>{list.moreError}</Notice>}
          {list.hasMore && (
            <Button
              title="加载更多社群"
              variant="light"
              disabled={list.loadingMore || accessLost}
              onPress={whileCurrent(list.loadMore)}
            />
          )}
          <Button title="刷新社群" variant="light" onPress={refresh} />
        </Screen>
      </AndroidShellInsetsContext.Provider>
    </Modal>
  );
}

const useStyles = paletteStyles((palette) => ({
  community: {
    justifyContent: 'center',
    minHeight: socialTokens.touchTarget.android,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: palette.separator,
  },
  pressed: { opacity: 0.7 },
  name: { ...socialTypography.body, color: palette.text },
  selected: { fontWeight: '600', color: palette.accent },
}));
