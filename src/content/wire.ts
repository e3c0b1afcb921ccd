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

function renamed(record: Fields, names: Record<string, string>): Fields {
  const fields: Fields = {};
  // A search calls this for each of its hits.
  for (const field in record) fields[names[field] ?? field] = record[field];
  return fields;
}
