/*
 * Sorts the test files by folder into two Vitest projects that share the same time limits.
 */
import { defineConfig } from 'vitest/config';

/** A fault shows at once; a busy machine needs time. */
const patience = { testTimeout: 180_000, hookTimeout: 180_000, expect: { poll: { timeout: 20_000 } } };

/**
 * Lower group orders run first, so "journeys" starts once "logic" has finished and doesn't compete
 * with it for the processor; at most four of its files run at a time.
 */
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'logic',
          sequence: { groupOrder: 0 },
          include: ['{src,host,library,tools}/**/*.test.ts'],
          ...patience,
        },
      },
      {
        test: {
          name: 'journeys',
          sequence: { groupOrder: 1 },
          include: ['tests/**/*.test.ts'],
          ...patience,
          maxWorkers: 4,
        },
      },
    ],
  },
});
