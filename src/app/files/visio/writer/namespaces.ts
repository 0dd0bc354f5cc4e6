import { RELS_NS, VISIO_NS } from '../../../lib/namespaces.ts';

export const VISIO_DECLARATION = "<?xml version='1.0' encoding='utf-8'?>\n";
/** Of the parts that every kind of package has. */
export const PACKAGE_DECLARATION = "<?xml version='1.0' encoding='utf-8' standalone='yes'?>\n";

/** What the root of every Visio part says. */
export const NAMESPACES = `xmlns='${VISIO_NS}' xmlns:r='${RELS_NS}' xml:space='preserve'`;
