import type { QueryResult, Statement } from '../databases';
import type { ServedPage } from '../runtime';

/** Rows as lists in the order of the columns: shorter on the way than records. */
export type RowPiece = [columns: string[], rows: unknown[][]];

/** Goes up whenever the page and the process behind it have to be replaced together. */
export const hostContract = 1;

/** What a page asks of the process behind its window. A connection belongs to the page's socket and ends with it. */
export interface HostCalls {
  openDatabase(name: string): Promise<number>;
  closeDatabase(connection: number): Promise<void>;
  deleteDatabase(name: string): Promise<void>;
  copyDatabase(name: string, copy: string): Promise<void>;
  /** Answers the last piece of the rows; those before it arrive through `rows` under the call's number. */
  queryRows(connection: number, call: number, sql: string, params: unknown[]): Promise<RowPiece>;
  runStatements(connection: number, statements: Statement[]): Promise<QueryResult>;

  /** Null removes the value. Settles when the change is safe on disk. */
  setValue(key: string, value: string | null): Promise<void>;

  fileExists(path: string): Promise<boolean>;
  removeFile(path: string): Promise<void>;
  moveFile(from: string, to: string): Promise<void>;
  /** Its progress arrives through `progress` under the call's number. */
  downloadFile(call: number, address: string, path: string): Promise<void>;
  fileIsDatabase(path: string): Promise<boolean>;

  logError(text: string): Promise<void>;
  keepAwake(on: boolean): Promise<void>;
  /** Only a web, mail or telephone address. */
  openAddress(address: string): Promise<void>;

  /** Answers the local network on the port that it gives, until `stopOutput` or the end of the page's socket. */
  startOutput(html: string): Promise<number>;
  showOutput(html: string): Promise<void>;
  stopOutput(): Promise<void>;
  networkAddresses(): Promise<string[]>;

  /** The newer version that can be had. */
  checkForUpdates(): Promise<string | null>;
  downloadUpdate(): Promise<void>;
  installUpdate(): Promise<void>;
  /** Opens a package among the app's files with the system's installer. */
  installPackage(path: string): Promise<void>;
}

/** What the process tells the page: while a call runs, and when another window has changed a stored value. */
export interface PageCalls {
  rows(call: number, ...piece: RowPiece): void;
  progress(call: number, received: number, total: number | null, piece: number): void;
  valueChanged(key: string, value: string | null): void;
}

/** Where the page finds the process and the app's files, relative to its own address. */
export const hostAddress = 'host';
export const filesAddress = 'files/';
/** Status of the answer to a file that there is no room for. */
export const diskFull = 507;

/** Id of the page element in which the server of the page tells what it is. */
export const servedPageElement = 'served-page';

export const servedPageMarkup = (page: ServedPage): string =>
  `<script type="application/json" id="${servedPageElement}">${JSON.stringify(page).replaceAll('<', '\\u003c')}</script>`;

/** JSON turns an error into {}, so it travels as a record of its own. A replacer on every message would triple the cost of a long answer. */
export const serialize = (message: any): string =>
  JSON.stringify(
    message.e instanceof Error ? { ...message, e: { ...message.e, errorText: message.e.message } } : message,
  );

export function deserialize(text: string): any {
  const message = JSON.parse(text);
  if (message.e?.errorText !== undefined) {
    const { errorText, ...rest } = message.e;
    message.e = Object.assign(new Error(errorText), rest);
  }
  return message;
}
