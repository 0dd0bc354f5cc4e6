import { CORE_PROPERTIES_REL, officeRelType, PACKAGE_RELS_NS, visioRelType } from '../../../lib/namespaces.ts';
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

/** Where readers of a package begin. */
export const packageRelationships = (): string =>
  relationshipsPart([
    { id: 'rId1', type: visioRelType('document'), target: 'visio/document.xml' },
    { id: 'rId2', type: CORE_PROPERTIES_REL, target: 'docProps/core.xml' },
    { id: 'rId3', type: officeRelType('extended-properties'), target: 'docProps/app.xml' },
  ]);
