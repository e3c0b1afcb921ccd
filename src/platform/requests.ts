import { NoAnswer } from './network';

export interface XhrResponse {
  status: number;
  body: string;
  json(): any;
}

/** Sends fields as a form does. Every answer completes; the status tells whether the server took them. */
export async function postForm(address: string, fields: Record<string, string>): Promise<number> {
  const body = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
  try {
    return (await fetch(address, { method: 'POST', headers, body: body.join('&') })).status;
  } catch (cause) {
    throw new NoAnswer('The form could not be sent', { cause });
  }
}

/** Milliseconds without a word from the server after which nobody waits any longer. A slow line may take its time. */
const patience = 20_000;

/** A plain GET, also of the app's own files (a relative address). Every answer completes, whatever its status. */
export async function xhrGet(address: string): Promise<XhrResponse> {
  let status: number, body: string;
  const control = new AbortController();
  let silence: ReturnType<typeof setTimeout> | undefined;
  const listen = () => {
    clearTimeout(silence);
    silence = setTimeout(() => control.abort(), patience);
  };
  try {
    listen();
    const answer = await fetch(address, { signal: control.signal });
    status = answer.status;
    const heard = new TransformStream<Uint8Array, Uint8Array>({
      transform: (piece, rest) => {
        listen();
        rest.enqueue(piece);
      },
    });
    body = await new Response(answer.body?.pipeThrough(heard)).text();
  } catch {
    throw new NoAnswer('Local request failed');
  } finally {
    clearTimeout(silence);
  }
  return { status, body, json: () => JSON.parse(body) };
}
