/*
 * Compares what the app's own request function and axios cost by themselves, with no network in
 * between. Both get the same answer from memory, so the difference lies in preparing the request
 * and reading the answer. Reads and writes are measured separately, and the table gives each time
 * and their ratio.
 */
import axios from 'axios';

import type { HttpInit } from '../../src/platform/ports';
import { systemClock } from '../../src/platform/clock';
import { createApiClient } from '../../src/core/request/apiClient';
import { PRODUCTION_API_BASE } from '../../src/core/settings';
import { type Bench, measure } from '../measure';

const token = 'a-session-token';
const post = { id: '0b8f2c1e-7a53-4d0e-9c65-2f1d3a4b5c6d', title: '你好', likes: 12 };
/**
 * Turned into text once, outside the measurement. Each answer wraps it in a new `Response`, since
 * a body can be read only once.
 */
const page = JSON.stringify({ items: Array(10).fill(post), total: 10, page: 1, pageSize: 10 });
const comment = JSON.stringify({ text: '你好', idempotencyKey: 'comment-1' });

/** The transport under both: it answers at once, from memory. */
const answer = async (_url: string, _init?: HttpInit) => new Response(page);

const { apiRequest } = createApiClient({
  http: { fetch: answer },
  clock: systemClock,
  loadAccessToken: async () => token,
  domesticRelease: true,
});

// Without `Request` its adapter hands address and options straight to the transport, as ours does.
const env = { fetch: answer, Request: null } as object;
const client = axios.create({ baseURL: PRODUCTION_API_BASE, timeout: 15_000, adapter: 'fetch', env });
const headers = { Authorization: `Bearer ${token}` };
/**
 * Axios is handed these outright, while `apiRequest` gets just the method, the body and the token.
 * The key is the one inside the comment's text.
 */
const keyed = { ...headers, 'Content-Type': 'application/json', 'Idempotency-Key': 'comment-1' };

export const bench: Bench = async () => {
  const reads = await measure({
    apiRequest: () => apiRequest('/posts?page=1', {}, token),
    axios: () => client.get('/posts?page=1', { headers }),
  });
  const writes = await measure({
    apiRequest: () => apiRequest(`/posts/${post.id}/comments`, { method: 'POST', body: comment }, token),
    axios: () => client.post(`/posts/${post.id}/comments`, comment, { headers: keyed }),
  });
  // Below 100 % `apiRequest` is the quicker: 30 against 40 microseconds gives 75 %.
  const row = (times: typeof reads) => ({
    apiRequest: times.apiRequest.toFixed(1),
    axios: times.axios.toFixed(1),
    'of axios': `${Math.round((times.apiRequest / times.axios) * 100)} %`,
  });
  return {
    title: 'One request on an in-memory transport, in microseconds',
    rows: { read: row(reads), 'keyed write': row(writes) },
  };
};
