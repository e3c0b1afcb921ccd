import type { StoredValues } from '../../platform/values';
import { holdAlone } from '../other-windows';

/** Milliseconds: longer than a day of services, shorter than until the same hour of the next one. */
const takenUpFor = 18 * 3600_000;

const isRecent = (key: string) => Date.now() - parseInt(key, 10) < takenUpFor;

/** Who knows it can present on the public page, whose address follows from it. */
export class PresentationKey {
  private key = '';

  constructor(private readonly values: StoredValues) {}

  /** That of the last presentation, so that whoever follows it keeps their page; a new one when it is long over. */
  async take(): Promise<string> {
    if (isRecent(this.key)) return this.key;
    const last = this.values.get('presentationKey') ?? '';
    if (isRecent(last) && (await holdAlone(last))) return (this.key = last);
    this.key = `${Date.now()}-${crypto.randomUUID()}`;
    // Another window that presents there will want its own again.
    if (!isRecent(last)) {
      this.values.set('presentationKey', this.key);
      await holdAlone(this.key);
    }
    return this.key;
  }
}
