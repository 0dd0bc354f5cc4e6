/**
 * Fetches what waits for a page in the host; see `Parking`. Runs in the page, and can use nothing from outside itself.
 */
export async function fetchPieces(place: string): Promise<Blob> {
  const [address, count] = place.split(' ');
  const pieces: Blob[] = [];
  let next = 0;
  const load = async () => {
    while (next < Number(count)) {
      const number = next++;
      const answer = await fetch(`${address}/${number}`);
      if (!answer.ok) throw new Error('The host no longer has what it sent.');
      pieces[number] = await answer.blob();
    }
  };
  await Promise.all([load(), load(), load(), load()]);
  return new Blob(pieces);
}
