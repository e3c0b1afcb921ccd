import os from 'node:os';
import { join } from 'node:path';
import { servedPageMarkup } from '../src/platform/host/contract';
import { Attendance } from './attendance';
import type { AppSetting, DataFolder } from './data-folder';
import { KeepAwake } from './keep-awake';
import { LogFile } from './log-file';
import { answerPage, type Facilities } from './page-calls';
import { OutputServer } from './output-server';
import { servePages } from './page-server';
import { StoredValuesFile } from './stored-values';
import { Updates } from './updates';

const systemVersions: Partial<Record<AppSetting, string>> = { android: '14', ios: '17.5' };

export interface HostOptions {
  setting: AppSetting;
  folder: DataFolder;
  /** The built app. */
  pages: string;
  /** The one of the last run or any free one, when it isn't given. */
  port?: number;
  /** Host and port of the online side, when it isn't the one that the build names. */
  online?: string;
  /** Where browsers on the local network see what is presented, if not at the usual one. */
  outputPort?: number;
  /** The folder or address where newer versions are published. */
  updateSource?: string;
}

export interface Host {
  address: string;
  /** Settles when no page needs the host any more. */
  deserted: Promise<void>;
  close(): Promise<void>;
}

export async function startHost({
  setting,
  folder,
  pages,
  port,
  online,
  outputPort,
  updateSource,
}: HostOptions): Promise<Host> {
  const log = new LogFile(join(folder.own, 'errors.log'));
  const values = new StoredValuesFile(join(folder.own, 'values.json'), (text) => log.error(text));
  const awake = new KeepAwake();
  const attendance = new Attendance();
  const output = new OutputServer(pages, outputPort);
  const updates = new Updates(join(folder.own, 'updates'), pages, updateSource);
  const visits: Promise<void>[] = [];
  const facilities: Facilities = {
    folder,
    values,
    log,
    awake,
    output,
    updates,
    openDatabases: new Set(),
    pages: new Set(),
  };
  const server = await servePages({
    port,
    pages: () => updates.pages,
    folderOf: (program) => updates.folderOf(program),
    folder,
    markup: () => {
      attendance.expect();
      return servedPageMarkup({
        setting,
        online,
        systemVersion: systemVersions[setting],
        system: `${os.platform()} ${os.arch()} ${os.release()}`,
        values: values.all(),
      });
    },
    connected: (socket) => {
      attendance.enter(socket);
      visits.push(answerPage(socket, facilities));
    },
  });
  return {
    address: server.address,
    deserted: attendance.over,
    async close() {
      await server.close();
      await Promise.all(visits);
      await values.flush();
    },
  };
}
