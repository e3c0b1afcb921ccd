import { BackupRefused } from '../../../../usercontent/backup/checked-backup';

/** What an operation says when it has failed, as the end of a text's key; and for how many ms. */
export function failureText(e: unknown): { key: string; duration?: number } {
  if (e instanceof BackupRefused && e.refusal === 'newer version') return { key: 'NEWER_VERSION', duration: 4000 };
  if (e instanceof BackupRefused || e instanceof SyntaxError) return { key: 'WRONG_FORMAT' };
  if (isDiskFull(e)) return { key: 'DISK_FULL', duration: 4000 };
  return { key: 'UNKNOWN_ERROR' };
}

/** The browser's databases, SQLite and the host each have words of their own for it. */
function isDiskFull(e: unknown): boolean {
  if (/QuotaExceeded|ENOSPC|disk is full/i.test(String(e))) return true;
  return e instanceof Error && e.cause !== undefined && isDiskFull(e.cause);
}
