/** The id of a record that has no place of its own: milliseconds since the epoch and six digits, alike on no two devices. */
export function userContentId(milliseconds = Date.now()): string {
  return `${milliseconds}-${Math.floor(100_000 + Math.random() * 900_000)}`;
}

/**
 * Ids for the records of an older version, which had none. Their digits count them, so that the same records get the same
 * ids wherever a copy of them is opened.
 */
export function distinctIds(): (milliseconds: number) => string {
  let number = 0;
  return (milliseconds) => `${Math.round(milliseconds)}-${100_000 + (number++ % 900_000)}`;
}
