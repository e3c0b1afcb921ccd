export interface XhrResponse {
  status: number;
  body: string;
  json(): any;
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
