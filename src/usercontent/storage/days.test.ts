/*
 * Checks that the SQL made by localDateSql names the same calendar date as localDateString,
 * through a year of days in six time zones. TZ is set before the SQL is built, since the
 * expression holds the offsets of the zone then in force.
 */
import { afterEach, expect, it } from 'vitest';
import { NodeSqlite } from '../../../host/node-sqlite';
import { localDateString } from '../../services/time';
import { localDateSql, midnight } from './days';

afterEach(() => {
  delete process.env['TZ'];
});

it.each(['UTC', 'Europe/Berlin', 'America/New_York', 'Australia/Lord_Howe', 'Asia/Kolkata', 'America/Asuncion'])(
  'names the same days in SQL as on the screen (%s)',
  async (zone) => {
    process.env['TZ'] = zone;
    const db = new NodeSqlite(':memory:');
    const sql = localDateSql();
    // Around every midnight of a year, with both changes of the clocks.
    for (let date = new Date(2014, 0, 1); date.getFullYear() < 2015; date.setDate(date.getDate() + 1)) {
      // Two hours on, the time still lies in the same day, also where a clock change at midnight
      // has moved the loop to one o'clock.
      const start = midnight(localDateString(date.getTime() / 1000 + 7200));
      for (const timestamp of [start - 0.5, start, start + 3599.5, start + 3600]) {
        const [row] = await db.all(`SELECT ${sql} AS date FROM (SELECT ? AS timestamp)`, [timestamp]);
        expect(row['date']).toBe(localDateString(timestamp));
      }
    }
  },
);
