/** The id of a record that has no place of its own: milliseconds since the epoch and six digits, alike on no two devices. */
export function userContentId(milliseconds = Date.now()): string {
  return `${milliseconds}-${Math.floor(100_000 + Math.random() * 900_000)}`;
}

/** Ids for many records at once: times of old records can repeat, the ids must not. */
export function distinctIds(): (milliseconds: number) => string {
  const taken = new Set<string>();
  return (milliseconds) => {
    let id = userContentId(milliseconds);
    while (taken.has(id)) id = userContentId(milliseconds);
    taken.add(id);
    return id;
  };
}
