import { act, render, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';

import { ManageActivitiesScreen } from '../../activities/manage/workspace/ManageActivitiesAndroid';
import { API_URL, apiRequest } from '../../core/api';
import { accessContextPath } from '../../core/session/memberAccess';
import { securePostDraftStorage as storage } from '../../core/session/sessionStorage';
import { answer, press, type } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import type { AccessContext } from '../../navigation/access';
import { AndroidNavigationContext } from '../../navigation/navigationContext';
import { createSinglePublishDraftStore } from '../../publishing/drafts/createSinglePublishDraftStore';
import type { PublishKind } from '../../publishing/drafts/localPublishDraft';
import { PublishScreen } from '../../publishing/PublishScreen';
import { createAndroidNavigationState } from '../navigation/createAndroidNavigationState';

async function show(place: 'publish' | 'manageActivities', kind: PublishKind) {
  const { world, signIn, sent, faults } = connectSandbox();
  const owner = { accountId: world.accounts.lin.id, communityId: world.communities.reading.id };
  const token = await signIn();
  const read = () => apiRequest(accessContextPath(owner.communityId), {}, token) as Promise<AccessContext>;
  const navigation = createAndroidNavigationState(async () => false);
  navigation.synchronize('scope', { screen: place });
  const given = { accountId: owner.accountId, token, access: await read(), navigate: vi.fn() };
  render(
    <AndroidNavigationContext value={navigation}>
      {place === 'publish' ? (
        <PublishScreen {...given} onRefreshAccess={read} />
      ) : (
        <ManageActivitiesScreen {...given} {...owner} contextVersion="1" />
      )}
    </AndroidNavigationContext>,
  );
  const slot = { ...owner, kind, apiUrl: API_URL, isCurrent: () => true, storage } as const;
  const draft = createSinglePublishDraftStore(slot, { read: async () => null });
  return { sent, faults, draft, expire: () => act(navigation.keepEdits) };
}

test('an expired session saves a post as a draft, but none that is on its way', async () => {
  const { sent, faults, draft, expire } = await show('publish', 'post');
  await waitFor(() => expect(screen.queryByText('正在核对上次发布记录…')).toBeNull());
  const body = '分享观点、方法、案例或社群动态…';

  type(body, '第一章');
  await expire();
  expect(await draft.read()).toMatchObject({ body: '第一章' });

  type(body, '前两章');
  faults.hold('POST /communities/{id}/posts');
  await press('立即发布');
  await answer('确认提交');
  await waitFor(() => expect(sent('POST')).toHaveLength(1));
  await expire();
  expect(await draft.read()).toMatchObject({ body: '第一章' });
});

test('it saves no course that has been created, but the next one, though the last isn’t put away', async () => {
  const { draft, expire } = await show('publish', 'course');
  await press('课程');
  type('课程主题', '给孩子读唐诗');
  type('课程介绍', '每次只读一首。');
  await press('保存概览并编辑课件');
  await answer('确认提交');
  await screen.findByText(/^课程概览已保存，当前状态：草稿。/);
  await expire();
  expect(await draft.read()).toBeNull();

  type('课程主题', '给孩子读宋词');
  await expire();
  expect(await draft.read()).toMatchObject({ title: '给孩子读宋词' });
});

test('it replaces a saved activity by no other that was begun in the emptied form', async () => {
  const { draft, expire } = await show('manageActivities', 'activity');
  type('活动主题', '江边读诗');
  await press('保存草稿');
  await screen.findByText('草稿已保存在本机，未提交服务器。');
  type('活动主题', '');
  type('活动主题', '山里观星');
  await expire();
  expect(await draft.read()).toMatchObject({ title: '江边读诗' });
});

test('it leaves the draft a text that has just been deleted, unless another one was typed since', async () => {
  const { draft, expire } = await show('manageActivities', 'activity');
  const place = '城市、地址与会场';
  type('活动主题', '江边读诗');
  type(place, '武汉市江汉路步行街');
  await press('保存草稿');
  await screen.findByText('草稿已保存在本机，未提交服务器。');
  type('活动主题', '');
  await expire();
  expect(await draft.read()).toMatchObject({ title: '江边读诗' });

  type(place, '武汉市江汉路步行街十二号二楼');
  await expire();
  expect(await draft.read()).toMatchObject({ title: '', location: '武汉市江汉路步行街十二号二楼' });
});
