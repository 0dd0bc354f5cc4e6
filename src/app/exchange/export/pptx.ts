/*
 * Makes a presentation out of titles and PNG pictures, one slide for each pair. makePptx gathers
 * the parts of the slides and their relations in one pass, adds the fixed master, layout and
 * theme, and has writeOfficePackage pack it all. slideXml writes a single slide and fits its
 * picture into the room below the title. Ids of relations tie the parts together, so those written
 * into the XML must match those in the relations beside it.
 */
import { xmlEscape, xmlText } from '../../lib/xml.ts';
import { EMU, type OfficePart, type Relation, relationsPart, writeOfficePackage } from './office-package.ts';
import { place, SLIDE_LAYOUT, SLIDE_MASTER, SLIDE_NAMESPACES, SLIDE_THEME, TREE_START } from './pptx-parts.ts';

/**
 * The title is shown above the picture and also serves as the picture's description.
 */
export interface Slide {
  title: string;
  png: Uint8Array;
  /** The picture's size in inches. */
  wIn: number;
  hIn: number;
}

const PRESENTATION_TYPE = 'application/vnd.openxmlformats-officedocument.presentationml';

/** A slide, and what its title and its picture have of it, in EMU. */
const SLIDE = { w: 12_192_000, h: 6_858_000 };
/**
 * Leaves 300,000 EMU free on the left and on the right: 300,000 + 11,592,000 + 300,000 =
 * 12,192,000.
 */
const TITLE = { x: 300_000, y: 150_000, w: 11_592_000, h: 900_000 };
/**
 * The room that a picture may fill at most. It begins 150,000 below the title, which ends at
 * 1,050,000, and ends 300,000 above the slide's lower edge. There is no x, as pictures are centred
 * across the slide.
 */
const PICTURE = { y: 1_200_000, w: 11_592_000, h: 5_358_000 };

/** The bytes of a presentation with one slide for each entry. */
export function makePptx(title: string, slides: readonly Slide[]): Uint8Array {
  const parts: Record<string, OfficePart> = {};
  const relations: Relation[] = [
    ['rId1', 'slideMaster', 'slideMasters/slideMaster1.xml'],
    ['rId2', 'theme', 'theme/theme1.xml'],
  ];
  for (const [i, slide] of slides.entries()) {
    const number = i + 1;
    // The master and the theme have rId1 and rId2, so the first slide gets rId3. The list of
    // slides below counts in the same way.
    relations.push([`rId${i + 3}`, 'slide', `slides/slide${number}.xml`]);
    parts[`ppt/slides/slide${number}.xml`] = { type: `${PRESENTATION_TYPE}.slide+xml`, xml: slideXml(slide, number) };
    // Ids count within one part, so each slide can call its picture rId2, which is what slideXml
    // embeds.
    parts[`ppt/slides/_rels/slide${number}.xml.rels`] = relationsPart([
      ['rId1', 'slideLayout', '../slideLayouts/slideLayout1.xml'],
      ['rId2', 'image', `../media/image${number}.png`],
    ]);
    // The path must end in ".png": bytes get no content type of their own, just the one for that
    // ending.
    parts[`ppt/media/image${number}.png`] = slide.png;
  }
  // The format allows ids of slides from 256 on. Without slides this is empty, and the list around
  // it is left out too.
  const ids = slides.map((_, i) => `<p:sldId id="${256 + i}" r:id="rId${i + 3}"/>`).join('');
  return writeOfficePackage(title, 'ppt/presentation.xml', {
    'ppt/presentation.xml': {
      type: `${PRESENTATION_TYPE}.presentation.main+xml`,
      xml:
        `<p:presentation ${SLIDE_NAMESPACES} saveSubsetFonts="1"><p:sldMasterIdLst>` +
        `<p:sldMasterId id="2147483648" r:id="rId1"/></p:sldMasterIdLst>${ids && `<p:sldIdLst>${ids}</p:sldIdLst>`}` +
        `<p:sldSz cx="${SLIDE.w}" cy="${SLIDE.h}"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>`,
    },
    'ppt/_rels/presentation.xml.rels': relationsPart(relations),
    'ppt/theme/theme1.xml': { type: 'application/vnd.openxmlformats-officedocument.theme+xml', xml: SLIDE_THEME },
    'ppt/slideMasters/slideMaster1.xml': { type: `${PRESENTATION_TYPE}.slideMaster+xml`, xml: SLIDE_MASTER },
    'ppt/slideMasters/_rels/slideMaster1.xml.rels': relationsPart([
      ['rId1', 'slideLayout', '../slideLayouts/slideLayout1.xml'],
      ['rId2', 'theme', '../theme/theme1.xml'],
    ]),
    'ppt/slideLayouts/slideLayout1.xml': { type: `${PRESENTATION_TYPE}.slideLayout+xml`, xml: SLIDE_LAYOUT },
    'ppt/slideLayouts/_rels/slideLayout1.xml.rels': relationsPart([
      ['rId1', 'slideMaster', '../slideMasters/slideMaster1.xml'],
    ]),
    ...parts,
  });
}

function slideXml({ title, wIn, hIn }: Slide, number: number): string {
  // EMU for an inch of the picture, by whichever side reaches its limit first; small pictures grow
  // as well. For 5 by 5 inches the width would allow 2,318,400 and the height 1,071,600, so the
  // picture becomes 5,358,000 square.
  const scale = Math.min(PICTURE.w / (wIn * EMU), PICTURE.h / (hIn * EMU)) * EMU;
  const [w, h] = [Math.round(wIn * scale), Math.round(hIn * scale)];
  // That square then begins at x = (12,192,000 - 5,358,000) / 2 = 3,417,000.
  const [x, y] = [Math.round((SLIDE.w - w) / 2), Math.round(PICTURE.y + (PICTURE.h - h) / 2)];
  return (
    `<p:sld ${SLIDE_NAMESPACES}><p:cSld><p:spTree>${TREE_START}<p:sp><p:nvSpPr><p:cNvPr id="2" name="Title ${number}"/>` +
    '<p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr><p:nvPr><p:ph type="title"/></p:nvPr></p:nvSpPr>' +
    `<p:spPr>${place(TITLE.x, TITLE.y, TITLE.w, TITLE.h)}</p:spPr><p:txBody><a:bodyPr/><a:lstStyle/><a:p><a:r>` +
    `<a:rPr lang="en-US" sz="2800"/><a:t>${xmlText(title)}</a:t></a:r></a:p></p:txBody></p:sp><p:pic><p:nvPicPr>` +
    `<p:cNvPr id="3" name="Picture ${number}" descr="${xmlEscape(title)}"/><p:cNvPicPr><a:picLocks noChangeAspect="1"/>` +
    '</p:cNvPicPr><p:nvPr/></p:nvPicPr><p:blipFill><a:blip r:embed="rId2"/><a:stretch><a:fillRect/></a:stretch></p:blipFill>' +
    `<p:spPr>${place(x, y, w, h)}<a:prstGeom prst="rect"><a:avLst/></a:prstGeom></p:spPr></p:pic></p:spTree></p:cSld>` +
    '<p:clrMapOvr><a:masterClrMapping/></p:clrMapOvr></p:sld>'
  );
}
