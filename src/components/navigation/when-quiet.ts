/** Settles when a screen that is just being opened has long appeared: what is only needed later must not hold it up. */
export const whenQuiet = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 1000));
