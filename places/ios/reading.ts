/*
 * Gives the stops for reading, searching and browsing lists.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

/**
 * `savedPosts` comes twice: without `open` it shows the notice that the list is not available yet,
 * with `open` the list's own button. The activities pattern accepts both 线上 and 线下.
 */
export const places: StagePlaces = ({ accounts }) => ({
  'read-plaza': { at: 'plaza', shows: '蚂蚁今天休息' },
  'read-full-feed': { at: 'bench/socialFeed', shows: '蚂蚁今天休息' },
  'read-pieces': { at: 'bench/plazaPieces', shows: '社群主' },
  'read-search': { at: 'search', shows: '热门搜索' },
  'read-results': { at: 'search', steps: ['旧书店'], shows: '旧书店要关了' },
  'read-saved-shut': { at: 'savedPosts', shows: '收藏列表暂未开放，服务接通后可在这里查看。' },
  'read-saved': { at: 'savedPosts', open: true, shows: '取消收藏' },
  'read-blocked': { at: 'settings/blocked-users', as: accounts.chen, shows: '户外尾货清仓' },
  'read-courses': { at: 'courses/', shows: /人学习| 节/ },
  'read-activities': { at: 'activities/', shows: /线[上下]活动 · / },
});
