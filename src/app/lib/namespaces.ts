/** XML namespaces and relationship types of the published formats: [MS-VSDX], ECMA-376, the ADO rowset and BPMN. */

/** Default namespace of every Visio part. */
export const VISIO_NS = 'http://schemas.microsoft.com/office/visio/2012/main';
/** Visio's extensions of a DrawingML theme. */
export const VISIO_THEME_NS = 'http://schemas.microsoft.com/office/visio/2012/theme';

/** The `r` of `r:id` inside parts. */
export const RELS_NS = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
/** The root of a relationships part. */
export const PACKAGE_RELS_NS = 'http://schemas.openxmlformats.org/package/2006/relationships';
export const CONTENT_TYPES_NS = 'http://schemas.openxmlformats.org/package/2006/content-types';

export const CORE_PROPERTIES_NS = 'http://schemas.openxmlformats.org/package/2006/metadata/core-properties';
export const EXTENDED_PROPERTIES_NS = 'http://schemas.openxmlformats.org/officeDocument/2006/extended-properties';
export const PROPERTY_VARIANTS_NS = 'http://schemas.openxmlformats.org/officeDocument/2006/docPropsVTypes';
export const DC_ELEMENTS_NS = 'http://purl.org/dc/elements/1.1/';
export const DC_TERMS_NS = 'http://purl.org/dc/terms/';
export const DCMI_TYPES_NS = 'http://purl.org/dc/dcmitype/';
export const SCHEMA_INSTANCE_NS = 'http://www.w3.org/2001/XMLSchema-instance';

export const DRAWINGML_NS = 'http://schemas.openxmlformats.org/drawingml/2006/main';
export const DRAWINGML_PICTURE_NS = 'http://schemas.openxmlformats.org/drawingml/2006/picture';
export const WORD_DRAWING_NS = 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing';
export const PRESENTATION_NS = 'http://schemas.openxmlformats.org/presentationml/2006/main';
export const SPREADSHEET_NS = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
export const WORD_NS = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

export const ROWSET_SCHEMA_NS = 'uuid:BDC6E3F0-6DA3-11d1-A2A3-00AA00C14882';
export const ROWSET_DATATYPES_NS = 'uuid:C2F41010-65B3-11d1-A29F-00AA00C14882';
export const ROWSET_NS = 'urn:schemas-microsoft-com:rowset';
export const ROWSET_ROWS_NS = '#RowsetSchema';

/** Type of a relationship between Visio parts, such as "document", "pages", "page", "masters" or "recordset". */
export const visioRelType = (name: string) => `http://schemas.microsoft.com/visio/2010/relationships/${name}`;
/** Type of a relationship that Office formats share, such as "image", "theme" or "extended-properties". */
export const officeRelType = (name: string) => `${RELS_NS}/${name}`;
export const CORE_PROPERTIES_REL = `${PACKAGE_RELS_NS}/metadata/core-properties`;

/** BPMN 2.0: the process, its diagram, and the parts of diagrams that it shares with other notations. */
export const BPMN_NS = 'http://www.omg.org/spec/BPMN/20100524/MODEL';
export const BPMN_DI_NS = 'http://www.omg.org/spec/BPMN/20100524/DI';
export const DIAGRAM_DC_NS = 'http://www.omg.org/spec/DD/20100524/DC';
export const DIAGRAM_DI_NS = 'http://www.omg.org/spec/DD/20100524/DI';
