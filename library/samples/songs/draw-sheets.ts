/*
 * Draws a JPEG for each song of edition 2 that has a `sheet` field, one for each of its keys.
 * `drawSheet` joins the tune, the syllables and the head of the page into an SVG, and `drawSystem`
 * places the notes of two tune lines on one staff. A browser page then shows the SVG and is
 * photographed into the path from `sheetFile`, where the songbook looks for it. Importing the file
 * already starts the drawing.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { chromium } from 'playwright-core';
import { findBrowser } from '../../../host/app-window';
import { readTune, type TuneLine } from '../recordings/tunes';
import type { SourceEntry } from '../source-text';
import { keysOf, readSongs, sheetFile } from './song-samples';

// Draws the music sheets of the songs, for whoever changes a tune or the words below it:
// npx tsx library/samples/songs/draw-sheets.ts

const width = 900;
/**
 * Pixels between two staff lines. A step of the scale is half of it, 4 pixels.
 */
const gap = 8;
const systemHeight = 104;
const firstTop = 84;

/** Letters up from C. */
const letters = 'CDEFGAB';
/** Sharps, or flats below 0. */
const accidentals: Record<string, number> = { C: 0, G: 1, D: 2, A: 3, F: -1, Bb: -2, Eb: -3, Em: 1, Dm: -1 };
/** Where they stand, in steps above the lowest line. */
const sharps = [8, 5, 9];
/**
 * In the order in which a key adds them, like the sharps. Both lists end at three, so
 * `accidentals` must stay between -3 and 3.
 */
const flats = [4, 7, 3];

const clef =
  'M1 6C-6 4-6-8 2-9C12-9 13 8 1 9.5C-14 10-16-7-6-18C2-27 8-31 8-39C8-47 2-49 0-41C-3-31 5 8 6 18C7 27-3 28-5 23';

function drawSheet(song: SourceEntry, key: string): string {
  const lines = readTune(song.fields['recording']);
  // A hyphen stays with the syllable before it: "eve-ning bell" becomes "eve-", "ning" and "bell".
  const words = song.fields['sheet'].split(' / ').map((line) => line.split(/(?<=-)| /));
  const title = song.lines[0].replace(/^-- \w+ /, '');
  // Each system takes two lines, 0 with 1 and 2 with 3, so tune and words both need four.
  const systems = [0, 2].map((first, index) => {
    // The last bar line ends the system anyway.
    const tune = [...lines[first], ...lines[first + 1]].filter((item, at, all) => item !== '|' || at < all.length - 1);
    return drawSystem(tune, [...words[first], ...words[first + 1]], key, firstTop + index * systemHeight);
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${firstTop + 2 * systemHeight}" font-family="Liberation Serif, serif">
    <rect width="100%" height="100%" fill="white"/>
    <text x="${width / 2}" y="34" font-size="25" text-anchor="middle">${song.heading}. ${title}</text>
    <text x="20" y="58" font-size="15">${song.fields['text']}</text>
    <text x="${width - 20}" y="58" font-size="15" text-anchor="end">${song.fields['music']}</text>
    ${systems.join('')}</svg>`;
}

function drawSystem(tune: TuneLine, syllables: string[], key: string, top: number): string {
  // Bar lines carry no syllable, so they are left out before the counts are compared.
  const notes = tune.filter((note) => note !== '|');
  if (notes.length !== syllables.length) {
    throw new Error(`${notes.length} notes for the ${syllables.length} syllables of "${syllables.join(' ')}"`);
  }
  // Steps count upwards but y grows downwards: with `top` at 84 the lowest line is at 116 and step
  // 8, the highest, at 84.
  const y = (steps: number) => top + 4 * gap - (steps * gap) / 2;
  const parts = [0, 2, 4, 6, 8].map((steps) => `<path d="M20 ${y(steps)}H${width - 20}" stroke="black"/>`);
  parts.push(
    `<g transform="translate(42 ${y(2)}) scale(0.9)"><path d="${clef}" fill="none" stroke="black" stroke-width="2.2"/><circle cx="-4" cy="22" r="3"/></g>`,
  );
  const count = accidentals[key];
  const places = count > 0 ? sharps : flats;
  for (let index = 0; index < Math.abs(count); index++) {
    parts.push(
      `<text x="${62 + index * 10}" y="${y(places[index]) + 6}" font-size="21" font-family="DejaVu Sans">${count > 0 ? '♯' : '♭'}</text>`,
    );
  }

  const start = 76 + Math.abs(count) * 9;
  // Only the first system shows the time signature.
  if (top === firstTop) {
    for (const steps of [0.4, 4.4])
      parts.push(`<text x="${start - 6}" y="${y(steps)}" font-size="20" font-weight="bold">4</text>`);
  }

  // The keynote stands between the C below the lines and the B in their middle.
  const keynote = letters.indexOf(key[0]) - 2;
  // Longer notes get more room, but not in proportion: one beat takes 1.1 shares, four beats take
  // 2.
  const room = tune.map((item) => (item === '|' ? 0.5 : 0.8 + item.beats * 0.3));
  // The shares fill the line exactly: `x` starts at `start + 24` and ends at `width - 20`, where
  // the closing bar line stands.
  const unit = (width - 44 - start) / room.reduce((sum, one) => sum + one, 0);
  let x = start + 24;
  let next = 0;
  for (const [index, item] of tune.entries()) {
    if (item === '|') {
      parts.push(`<path d="M${x} ${y(0)}V${y(8)}" stroke="black"/>`);
    } else {
      const steps = keynote + item.step;
      // Notes below the middle line have their stems upwards, the others downwards, which keeps
      // stems near the staff.
      const up = steps < 4;
      const filled = item.beats === 1 ? 'black' : 'white';
      if (steps <= -2) parts.push(`<path d="M${x - 10} ${y(-2)}h20" stroke="black"/>`);
      if (steps >= 10) parts.push(`<path d="M${x - 10} ${y(10)}h20" stroke="black"/>`);
      parts.push(
        `<ellipse cx="${x}" cy="${y(steps)}" rx="5.5" ry="4" transform="rotate(-20 ${x} ${y(steps)})" fill="${filled}" stroke="black" stroke-width="1.5"/>`,
      );
      if (item.beats < 4)
        parts.push(
          `<path d="M${x + (up ? 5.5 : -5.5)} ${y(steps)}v${up ? -30 : 30}" stroke="black" stroke-width="1.3"/>`,
        );
      // On a line, where `steps` is even, the dot moves up 3 pixels so that the line doesn't hide
      // it.
      if (item.beats === 3) parts.push(`<circle cx="${x + 11}" cy="${y(steps) - (steps % 2 ? 0 : 3)}" r="2"/>`);
      parts.push(`<text x="${x}" y="${top + 62}" font-size="16" text-anchor="middle">${syllables[next++]}</text>`);
    }
    x += room[index] * unit;
  }
  parts.push(`<path d="M${width - 20} ${y(0)}V${y(8)}" stroke="black" stroke-width="2"/>`);
  return parts.join('');
}

const browser = await chromium.launch({ executablePath: findBrowser() });
/**
 * The viewport has the size of the SVG, so the screenshot holds the whole sheet and nothing around
 * it.
 */
const page = await browser.newPage({ viewport: { width, height: firstTop + 2 * systemHeight } });
for (const song of readSongs(2)) {
  if (!song.fields['sheet']) continue;
  for (const key of keysOf(song)) {
    await page.setContent(`<style>body { margin: 0 }</style>${drawSheet(song, key)}`);
    const file = sheetFile(song, key);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, await page.screenshot({ type: 'jpeg', quality: 18 }));
  }
}
await browser.close();
