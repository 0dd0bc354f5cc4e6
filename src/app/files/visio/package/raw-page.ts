import type { XmlElement } from '../../../lib/plain-xml.ts';
import type { Relationships } from './package-reader.ts';
import {
  attr,
  childElement,
  childElements,
  type RawShape,
  type ReadSheet,
  readRawShapes,
  readSheet,
  type VisioSheet,
} from './raw-shape.ts';

/** What an end of a connector is glued to, as the file says it. */
export interface RawConnect {
  fromSheet: string;
  fromCell: string;
  toSheet: string;
  toCell: string;
  toPart: string;
}

/** A page or a master as the file holds it. */
export interface RawPage {
  /** Its number in the file. */
  id: string;
  name: string;
  background: boolean;
  /** The number of the page behind it. */
  backPage?: string;
  sheet: VisioSheet;
  shapes: readonly RawShape[];
  connects: readonly RawConnect[];
  rels: Relationships;
}

export interface RawMaster extends RawPage {
  /** The name that shapes take over. */
  nameU: string;
  prompt: string;
  hidden: boolean;
}

/** What an element that stands for a page or a master says; `contents` holds its shapes, if anything does. */
export function readRawPage(
  element: XmlElement,
  contents: XmlElement | undefined,
  rels: Relationships = new Map(),
  read: ReadSheet = readSheet,
): RawPage {
  const sheet = childElement(element, 'PageSheet');
  const backPage = attr(element, 'BackPage');
  return {
    id: attr(element, 'ID') ?? '',
    name: attr(element, 'Name') || attr(element, 'NameU') || '',
    background: attr(element, 'Background') === '1',
    ...(backPage !== undefined && { backPage }),
    sheet: sheet ? read(sheet) : { cells: new Map(), sections: new Map() },
    shapes: readRawShapes(childElement(contents, 'Shapes'), read),
    connects: childElements(childElement(contents, 'Connects'), 'Connect').map(connectOf),
    rels,
  };
}

/** The same with what only masters have. */
export function readRawMaster(element: XmlElement, page: RawPage): RawMaster {
  const name = page.name || `Master ${page.id}`;
  return {
    ...page,
    name,
    nameU: attr(element, 'NameU') || name,
    prompt: attr(element, 'Prompt') ?? '',
    hidden: attr(element, 'Hidden') === '1',
  };
}

function connectOf(element: XmlElement): RawConnect {
  const value = (name: string) => element.getAttribute(name) ?? '';
  return {
    fromSheet: value('FromSheet'),
    fromCell: value('FromCell'),
    toSheet: value('ToSheet'),
    toCell: value('ToCell'),
    toPart: value('ToPart'),
  };
}
