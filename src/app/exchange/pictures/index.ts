/*
 * Registers an export of the current page for each picture type, with the resolution it gets when
 * no picture options are given.
 */
import { currentPage, registerExport } from '../export/export-types.ts';
import { exportPicture, type PictureType, USUAL_DPI } from './export-picture.ts';

/** Pixels per inch that some types have at most without options. */
const LOW: Partial<Record<PictureType, number>> = { gif: 150, bmp: 150 };

for (const type of ['png', 'jpg', 'gif', 'bmp', 'tiff'] as const) {
  registerExport(type, {
    onePage: true,
    shows: currentPage,
    asks: ({ pic, selection }) => (pic ? undefined : { dialog: 'pictureOptions', props: { kind: type, selection } }),
    // Picture options replace the limit too. Without them 192 becomes 150 for a GIF but stays for
    // a PNG.
    write: ({ doc, page, area, options: { pic, dpi = USUAL_DPI } }) =>
      exportPicture(doc, page, type, { ...area, ...(pic ?? { dpi: Math.min(dpi, LOW[type] ?? dpi) }) }),
  });
}
