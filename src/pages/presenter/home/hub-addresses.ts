import { readJson, type StoredValues } from '../../../platform/values';

const form = /^(\d{1,3})\.(\d{1,3})\.(\d{1,3})\.(\d{1,3}):(\d{1,5})$/;
const key = 'PresentedCommunicatorAddressPortHistory';

/** Whether the text has the form of an address, and whether there can be one like it. */
export function checkedAddress(text: string): { formed: boolean; valid: boolean } {
  const [, ...numbers] = form.exec(text) ?? [];
  const port = Number(numbers.at(-1));
  return {
    formed: numbers.length > 0,
    valid: numbers.slice(0, 4).every((octet) => Number(octet) < 256) && port > 0 && port < 65536,
  };
}

/** The hubs that were asked last, newest first. */
export class HubAddresses {
  constructor(private readonly values: StoredValues) {}

  get(): string[] {
    const stored = readJson<string[]>(this.values, key);
    return Array.isArray(stored) ? stored : [];
  }

  add(address: string): string[] {
    return this.keep([address, ...this.get().filter((other) => other !== address)].slice(0, 3));
  }

  delete(position: number): string[] {
    return this.keep(this.get().toSpliced(position, 1));
  }

  private keep(addresses: string[]): string[] {
    this.values.set(key, JSON.stringify(addresses));
    return addresses;
  }
}
