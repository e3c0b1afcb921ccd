import { BackupRefused } from '../../../../usercontent/backup/checked-backup';

/** What an operation says when it has failed, as the end of a text's key; and for how many ms. */
export function failureText(e: unknown): { key: string; duration?: number } {
  if (e instanceof BackupRefused && e.refusal === 'newer version') return { key: 'NEWER_VERSION', duration: 4000 };
  if (e instanceof BackupRefused || e instanceof SyntaxError) return { key: 'WRONG_FORMAT' };
  if (isDiskFull(e)) return { key: 'DISK_FULL', duration: 4000 };
  return { key: 'UNKNOWN_ERROR' };
}

/** Files, SQLite and the browser's databases each have a name of their own for it. */
const full = ['ENOSPC', 'SQLITE_FULL', 'QuotaExceededError'];

function isDiskFull(e: unknown): boolean {
  const { code, name, cause } = e as { code?: string; name?: string; cause?: unknown };
  return full.includes(code!) || full.includes(name!) || (cause instanceof Error && isDiskFull(cause));
}
