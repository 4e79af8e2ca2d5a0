/*
 * Opens a review client with the app's own server address, request function, storage and
 * session-expiry handler, so a caller supplies just the reviewer.
 */
import { API_URL, apiRequest, notifySessionExpiredFromExternal } from '../../core/api';
import { shutFlag } from '../../core/release/shutFlag';
import { securePostDraftStorage } from '../../core/session/sessionStorage';
import { createJoinReviewClient, type JoinReviewClientOptions } from './createJoinReviewClient';

export const androidJoinApplicationReadEnabled = shutFlag('androidJoinApplicationReadEnabled');

/**
 * The exact-read flag is read on each opening. A client keeps the value it was opened with, and a
 * later change of the flag reaches new clients.
 */
export const openJoinReviewClient = (
  reviewer: Pick<JoinReviewClientOptions, 'accountId' | 'token' | 'communityId' | 'isCurrent'>,
) =>
  createJoinReviewClient({
    ...reviewer,
    apiUrl: API_URL,
    request: apiRequest,
    storage: securePostDraftStorage,
    exactReadEnabled: androidJoinApplicationReadEnabled(),
    onSessionExpired: notifySessionExpiredFromExternal,
  });
