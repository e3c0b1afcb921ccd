import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { makeFiles } from '../../made-files';
import { recordingFile } from '../../recordings';
import type { SampleModule, SampleRecording } from '../sample-module';
import { readEntries } from '../source-text';
import { hum } from './hum';
import { tunesSource } from './tunes';

/** To be raised with every change of how recordings sound. */
const version = 1;

/** What a source's entries name as their tunes. An entry that names no translation has its recording in this one. */
export function readRecordings(source: string, usualTranslation: string): SampleRecording[] {
  return readEntries(source, 2).flatMap(({ heading, fields }) => {
    if (!fields['recording']) return [];
    return {
      entry: heading.split(' ', 1)[0],
      translation: fields['translation'] ?? usualTranslation,
      tune: fields['recording'],
      skip: Number(fields['skip'] ?? 0),
    };
  });
}

export async function makeRecordings(
  folder: string,
  { category, id, inputs, recordings }: SampleModule,
): Promise<void> {
  const made = recordings?.() ?? [];
  if (!made.length) return;
  await makeFiles({
    files: made.map(({ entry, translation }) => join(folder, recordingFile(category, id, entry, `${translation}.wav`))),
    version,
    inputs: [...inputs, tunesSource],
    write: (files) => {
      for (const [index, { tune, skip }] of made.entries()) writeFileSync(files[index], hum(tune, skip));
    },
  });
}
