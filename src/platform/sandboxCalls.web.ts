import { http } from './http';

/** The calls to one of the sandbox's stand-ins, such as the cashier. One with a body is a POST. */
export function sandboxCalls(address: string, name: string) {
  async function send(path: string, body?: object) {
    const headers = { 'Content-Type': 'application/json' };
    const sent = body && { method: 'POST', headers, body: JSON.stringify(body) };
    const response = await http.fetch(address + path, sent);
    if (!response.ok) throw new Error(`The ${name} refused: ${await response.text()}`);
    return response;
  }

  const ask = async <Answer>(path: string, body?: object) =>
    (await (await send(path, body)).json()) as Answer;

  return { send, ask };
}
