import { PACKAGE_RELS_NS } from '../../../lib/namespaces.ts';
import { PACKAGE_DECLARATION } from './namespaces.ts';
import { attributes } from './sheet.ts';

/** A relationship of a part: its type, and the part that it leads to. */
export interface Relationship {
  id: string;
  type: string;
  target: string;
}

export const relationshipsPart = (relationships: readonly Relationship[]): string => {
  const list = relationships.map(
    ({ id, type, target }) => `<Relationship${attributes({ Id: id, Type: type, Target: target })}/>`,
  );
  return `${PACKAGE_DECLARATION}<Relationships xmlns='${PACKAGE_RELS_NS}'>${list.join('')}</Relationships>`;
};
