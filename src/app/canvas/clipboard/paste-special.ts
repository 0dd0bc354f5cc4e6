/*
 * Pastes the clipboard's content in a form that the caller names, or opens a dialog with the forms
 * that suit it. Both ways start from one reading of the clipboard and use the table of forms:
 * isOffered picks the entries for the dialog, and paste hands the content to the module for
 * shapes, pictures or text. A named form is pasted without asking isOffered, so the paste
 * functions check for themselves that their content is there.
 */
import { store } from '../../core/store/store.ts';
import type { Point } from '../../core/types/index.ts';
import { bytesToDataUrl } from '../../lib/data-url.ts';
import { svgToImage } from '../../render/picture-file.ts';
import { textOfHtml } from '../text/transfer.ts';
import { pastePicture, pasteSvg } from './paste-picture.ts';
import { pasteShapes } from './paste-shapes.ts';
import { pasteText } from './paste-text.ts';
import type { ClipboardPayload } from './payload.ts';
import { type ClipboardContents, payloadSvg, readClipboard } from './system-clipboard.ts';

type Found = ClipboardContents;

interface Form {
  id: string;
  label: string;
  isOffered: (found: Found) => boolean;
  paste: (found: Found, at?: Point) => unknown;
}

/**
 * Pixels for each page inch: shapes of 3 by 2 inches become a picture of 576 by 384. pastePicture
 * gets the same number, so that the size in inches can be told from the pixels.
 */
const PICTURE_DPI = 192;

const drawn = (payload: ClipboardPayload) => payloadSvg(payload, 0.02, 'ps-');

async function pictureOf(payload: ClipboardPayload): Promise<string> {
  const { svg, bounds } = drawn(payload);
  return bytesToDataUrl(await svgToImage(svg, bounds.w * PICTURE_DPI, bounds.h * PICTURE_DPI), 'image/png');
}

/** What the clipboard's content can be pasted as, in the order offered. */
const FORMS: readonly Form[] = [
  {
    id: 'shapes',
    label: 'Orvandel Shapes',
    // Shapes and image are null when absent, while the texts are empty strings; hence the
    // different checks in this table.
    isOffered: ({ shapes }) => shapes !== null,
    paste: ({ shapes }, at) => shapes && pasteShapes(shapes, { at }),
  },
  {
    id: 'inPlace',
    label: 'Orvandel Shapes (paste in place)',
    isOffered: ({ shapes }) => shapes !== null,
    // Leaves out the point on purpose: pasteShapes would prefer it to the original place.
    paste: ({ shapes }) => shapes && pasteShapes(shapes, { inPlace: true }),
  },
  {
    id: 'svgShapes',
    label: 'SVG Drawing (as shapes)',
    isOffered: ({ svg }) => svg !== '',
    paste: ({ svg }, at) => svg && pasteSvg(svg, true, at),
  },
  {
    id: 'svgPicture',
    label: 'Picture (SVG)',
    isOffered: ({ svg, shapes }) => svg !== '' || shapes !== null,
    paste: ({ svg, shapes }, at) => {
      // SVG from the clipboard goes first; copied shapes are drawn only when there is none.
      const text = svg || (shapes && drawn(shapes).svg);
      return text && pasteSvg(text, false, at);
    },
  },
  {
    id: 'picture',
    label: 'Picture (PNG)',
    isOffered: ({ image, shapes }) => image !== null || shapes !== null,
    paste: async ({ image, shapes }, at) => {
      // What lies on the clipboard doesn't say how large the shapes are in it.
      if (shapes) await pastePicture(await pictureOf(shapes), at, PICTURE_DPI);
      else if (image) await pastePicture(image, at);
    },
  },
  {
    id: 'metafile',
    label: 'Picture (Enhanced Metafile)',
    // The metafile is recognised by the name of its format alone; what gets pasted is the image
    // read from the clipboard.
    isOffered: ({ image, formats }) => image !== null && formats.some(name => /metafile|emf|wmf/i.test(name)),
    paste: ({ image }, at) => image && pastePicture(image, at),
  },
  {
    id: 'html',
    label: 'HTML Format (formatted text)',
    isOffered: ({ html }) => html !== '',
    // pasteText takes the formatted text where there is one and falls back on the plain one.
    paste: ({ html, text }, at) => html && pasteText(text, at, textOfHtml(html)),
  },
  {
    id: 'text',
    label: 'Unformatted Text',
    isOffered: ({ text }) => text.trim() !== '',
    // Trimming only tests for content. The text itself keeps its outer spaces and tabs, which
    // pasteText needs for columns.
    paste: ({ text }, at) => text.trim() && pasteText(text, at),
  },
];

/** Pastes in one form, or asks for it when none is named. */
export async function pasteSpecial(how: string | undefined, at: Point | undefined): Promise<void> {
  const found = await readClipboard();
  if (how !== undefined) {
    // An unknown id pastes nothing.
    await FORMS.find(({ id }) => id === how)?.paste(found, at);
    return;
  }
  const opts = FORMS.filter(form => form.isOffered(found)).map(({ id, label }) => [id, label]);
  // The dialog gets ids and labels but not the content: calling this function with one of the ids
  // reads the clipboard anew.
  store.openDialog('pasteSpecial', { opts, at });
}
