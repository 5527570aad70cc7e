/**
 * Lets files be taken back on their way:
 *
 *     const uploads = createEndableUploads();
 *     const reply = await uploads.send("banner", (signal) => uploadBanner(file, signal));
 */
export function createEndableUploads<Name>() {
  const onTheirWay = new Map<Name, AbortController>();
  return {
    /** Resolves to null when it was taken back. */
    async send<Reply>(
      name: Name,
      upload: (signal: AbortSignal) => Promise<Reply>,
    ): Promise<Reply | null> {
      const ending = new AbortController();
      onTheirWay.set(name, ending);
      try {
        return await upload(ending.signal);
      } catch (failure) {
        if (ending.signal.aborted) return null;
        throw failure;
      } finally {
        if (onTheirWay.get(name) === ending) onTheirWay.delete(name);
      }
    },
    takeBack: (name: Name): void => onTheirWay.get(name)?.abort(),
  };
}
