/** Loads on the first call and keeps the result. A load that failed is made again on the next call. */
export function once<T>(load: () => Promise<T>): () => Promise<T> {
  let loaded: Promise<T> | undefined;
  return () => {
    if (!loaded) {
      const loading = load();
      loaded = loading;
      loading.catch(() => (loaded = undefined));
    }
    return loaded;
  };
}
