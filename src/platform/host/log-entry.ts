/** What the log keeps of a failure: enough to find its cause, and nothing that the user has written. */
export function logEntry(e: unknown): string {
  if (!(e instanceof Error)) return typeof e === 'string' ? e : (JSON.stringify(e) ?? String(e));
  const stack = e.stack ?? String(e);
  const message = withoutTexts(e.message);
  // Some browsers keep the message out of the stack, or the one that the error was made with.
  const entry = stack.includes(e.message) ? stack.replace(e.message, () => message) : `${message}\n${stack}`;
  return e instanceof AggregateError ? [entry, ...e.errors.map(logEntry)].join('\n') : entry;
}

/** The message of a failed statement holds its parameters: whole notes can be among them. */
function withoutTexts(message: string): string {
  if (!message.startsWith('{"query":')) return message;
  const { query, params, message: reason } = JSON.parse(message);
  const kept = (value: unknown) => (typeof value === 'string' ? `${value.length} characters` : value);
  return JSON.stringify({ query, params: (params as unknown[] | undefined)?.map(kept), message: reason });
}
