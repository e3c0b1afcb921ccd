export interface XhrResponse {
  status: number;
  body: string;
  json(): any;
}

/** Sends fields as a form does. Every answer completes; the status tells whether the server took them. */
export async function postForm(address: string, fields: Record<string, string>): Promise<number> {
  const body = Object.entries(fields).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
  return (await fetch(address, { method: 'POST', headers, body: body.join('&') })).status;
}

/** A plain GET, also of the app's own files (a relative address). Every answer completes, whatever its status. */
export async function xhrGet(address: string): Promise<XhrResponse> {
  let status: number, body: string;
  try {
    const answer = await fetch(address);
    status = answer.status;
    body = await answer.text();
  } catch {
    throw new TypeError('Local request failed');
  }
  return { status, body, json: () => JSON.parse(body) };
}
