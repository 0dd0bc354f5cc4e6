/**
 * Fetches what waits for a page in the host; see `Parking`. Runs in the page, and can use nothing from outside itself.
 */
export async function fetchPieces(place: string): Promise<Uint8Array<ArrayBuffer>> {
  const [address, count, size] = place.split(' ');
  const all = new Uint8Array(Number(size));
  const piece = Math.ceil(all.length / Number(count));
  let next = 0;
  const load = async () => {
    while (next < Number(count)) {
      const number = next++;
      const answer = await fetch(`${address}/${number}`);
      if (!answer.ok) throw new Error('The host no longer has what it sent.');
      all.set(new Uint8Array(await answer.arrayBuffer()), number * piece);
    }
  };
  await Promise.all([load(), load(), load(), load()]);
  return all;
}
