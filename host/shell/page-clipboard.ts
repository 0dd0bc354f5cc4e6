/**
 * The clipboard as a page reaches it. Part of the page script, so it too can use nothing from outside itself.
 * The host remembers copied shapes, for systems that keep only the text of what is copied.
 */
export function pageClipboard(
  request: (channel: string, ...values: unknown[]) => Promise<unknown>,
  toBase64: (bytes: Uint8Array) => string,
  fromBase64: (text: string) => Promise<Uint8Array>,
) {
  const SHAPES = 'web application/x-orvandel-shapes';
  const PICTURES = ['image/png', 'image/jpeg', 'image/gif', 'image/bmp', 'image/webp'];

  const pictureOf = async (address: string | undefined) => {
    const found = /^data:(image\/[^;,]+)[^,]*;base64,(.*)$/s.exec(address ?? '');
    if (!found) return undefined;
    return new Blob([(await fromBase64(found[2]!)) as BlobPart], { type: found[1] });
  };

  return {
    async clipWrite(contents: { text?: string; html?: string; image?: string; shapes?: string }) {
      const formats: Record<string, Blob> = {};
      const add = (type: string, text: string | undefined) => {
        if (text) formats[type] = new Blob([text], { type });
      };
      add('text/plain', contents.text);
      add('text/html', contents.html);
      const picture = await pictureOf(contents.image);
      if (picture) formats[picture.type] = picture;
      add(SHAPES, contents.shapes);
      if (Object.keys(formats).length === 0) return false;
      try {
        await navigator.clipboard.write([new ClipboardItem(formats)]);
      } catch (error) {
        console.error(error);
        // Where a format is refused the text alone may do; the host remembers the shapes.
        if (!contents.text) return false;
        try {
          await navigator.clipboard.writeText(contents.text);
        } catch {
          return false;
        }
      }
      request('clip:remember', contents.shapes ? { shapes: contents.shapes, text: contents.text ?? '' } : null);
      return true;
    },

    async clipRead() {
      const found = {
        shapes: null as string | null,
        text: '',
        html: '',
        svg: '',
        image: null as string | null,
        formats: [] as string[],
      };
      const read = navigator.clipboard.read as (options?: object) => Promise<ClipboardItems>;
      const items = await read
        .call(navigator.clipboard, { unsanitized: ['text/html'] })
        .catch(() => [] as ClipboardItems);
      for (const item of items) {
        const text = async (type: string) =>
          item.types.includes(type)
            ? item
                .getType(type)
                .then(blob => blob.text())
                .catch(() => '')
            : '';
        for (const type of item.types) if (!found.formats.includes(type)) found.formats.push(type);
        found.shapes ??= (await text(SHAPES)) || null;
        found.text ||= await text('text/plain');
        found.html ||= await text('text/html');
        found.svg ||= await text('image/svg+xml');
        const type = PICTURES.find(name => item.types.includes(name));
        if (type && !found.image) {
          const blob = await item.getType(type).catch(() => undefined);
          if (blob) found.image = `data:${type};base64,${toBase64(new Uint8Array(await blob.arrayBuffer()))}`;
        }
      }
      found.text ||= await navigator.clipboard.readText().catch(() => '');
      // A picture without text is no sign of the shapes that were copied before it, nor is formatted text.
      if (!found.shapes && !found.html && (found.text || found.formats.length === 0))
        found.shapes = (await request('clip:recall', found.text)) as string | null;
      return found;
    },
  };
}
