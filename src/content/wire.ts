type Fields = Record<string, any>;

/** The reader API gives some fields other names than ours. One table of them serves who asks and who answers. */
export class WireNames {
  private readonly ours: Record<string, string>;

  constructor(private readonly theirs: Record<string, string>) {
    this.ours = Object.fromEntries(Object.entries(theirs).map(([our, their]) => [their, our]));
  }

  toWire = (record: object): Fields => renamed(record, this.theirs);
  fromWire = <T>(record: object): T => renamed(record, this.ours) as T;
}

const renamed = (record: object, names: Record<string, string>): Fields =>
  Object.fromEntries(Object.entries(record).map(([field, value]) => [names[field] ?? field, value]));
