import { useEffect, useRef, useState } from 'preact/hooks';
import { bridge } from '../../lib/bridge.ts';

/** A small picture from the web, asked for by the host when it comes into sight: the page itself loads nothing. */
export function Thumbnail({ address }: { address: string }) {
  const root = useRef<HTMLSpanElement>(null);
  const [picture, setPicture] = useState<string>();
  useEffect(() => {
    let isWanted = true;
    let url: string | undefined;
    const load = async () => {
      const answer = await bridge?.netGet(address, 'bytes');
      if (!answer || !isWanted) return;
      url = URL.createObjectURL(new Blob([answer.data as Uint8Array<ArrayBuffer>], { type: answer.mime }));
      setPicture(url);
    };
    const watch = new IntersectionObserver(entries => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      watch.disconnect();
      // A picture without a preview can be chosen by its name.
      load().catch(() => {});
    });
    watch.observe(root.current!);
    return () => {
      isWanted = false;
      watch.disconnect();
      if (url) URL.revokeObjectURL(url);
    };
  }, [address]);
  return (
    <span ref={root} class="thumbnail">
      {picture && <img src={picture} alt="" draggable={false} />}
    </span>
  );
}
