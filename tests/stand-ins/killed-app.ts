import type { Databases, SqliteConnection } from '../../src/platform/databases';
import type { Files } from '../../src/platform/files';

/**
 * The files and databases of an app that is killed after so many calls to them: from then on every call fails, and
 * `end` closes its connections as the system does.
 */
export function killedApp(files: Files, databases: Databases, calls: number) {
  const connections: SqliteConnection[] = [];
  let left = calls;
  const killable = <T extends object>(facility: T): T =>
    new Proxy(facility, {
      get(target, name) {
        const member: unknown = Reflect.get(target, name);
        if (typeof member !== 'function') return member;
        return async (...args: unknown[]) => {
          if (left-- <= 0) throw new Error('killed');
          const result: unknown = await member.apply(target, args);
          if (name !== 'open') return result;
          connections.push(result as SqliteConnection);
          return killable(result as SqliteConnection);
        };
      },
    });
  return {
    files: killable(files),
    databases: killable(databases),
    get killed() {
      return left < 0;
    },
    async end() {
      for (const connection of connections) await connection.close();
    },
  };
}
