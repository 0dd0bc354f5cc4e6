/*
 * Lists the wireframe masters for media and larger page elements. One maker from
 * `wireframeControls` is set up with the id prefix and the search words, then called once for each
 * element with its size and any deviations in text or style.
 */
import type { Master } from '../../../core/types/index.ts';
import { IN_PLACE, wireframeControls } from './wireframe-control.ts';

const block = wireframeControls('wfm', 'wireframe web media page element');

/**
 * The first argument ends the id and the third selects the drawing, and they may differ: `product`
 * is drawn as `productTile`. `IN_PLACE` takes away the margins where the text must sit exactly
 * where the drawing leaves room for it.
 */
export const webAndMedia = (): Master[] => [
  block('video', 'Video Player', 'video', 3.2, 2),
  block('audio', 'Audio Player', 'audio', 2.6, 0.4),
  block('carousel', 'Image Carousel', 'carousel', 3.2, 1.8),
  block('map', 'Map', 'map', 2.6, 1.8),
  block('rating', 'Star Rating', 'rating', 1.2, 0.22),
  block('comment', 'Comment', 'comment', 3, 0.8, { char: { size: 8, bold: true }, block: IN_PLACE }),
  block('hero', 'Hero Banner', 'hero', 6, 2.2, {
    char: { color: '#ffffff', size: 20, bold: true },
    para: { align: 'center' },
    block: IN_PLACE,
  }),
  block('footer', 'Footer', 'footer', 6, 1.1),
  block('pricing', 'Pricing Table', 'pricing', 4.5, 2.6),
  block('product', 'Product Tile', 'productTile', 1.6, 2, { char: { size: 8, bold: true }, block: IN_PLACE }),
  block('cookie', 'Cookie Banner', 'cookie', 6, 0.55, { text: 'This site uses cookies to remember your settings.' }),
  block('newsletter', 'Sign-up Box', 'newsletter', 4, 1, {
    text: 'Get our newsletter',
    char: { size: 11, bold: true },
    block: { vAlign: 'top', marginL: 0 },
  }),
  block('chart', 'Chart Widget', 'chartWidget', 2.4, 1.6, { text: 'Sales', char: { bold: true } }),
  block('ad', 'Ad Placeholder', 'adPlaceholder', 2.4, 0.9, { para: { align: 'center' } }),
  block('toast', 'Toast Message', 'toast', 2.4, 0.45, { text: 'Message sent', char: { color: '#ffffff' } }),
  block('breadcrumb', 'Breadcrumb Trail', 'breadcrumb', 2.6, 0.25, { isBare: true }),
  block('pagination', 'Page Numbers', 'pagination', 2.3, 0.27),
  block('accordion', 'Collapsible Sections', 'accordion', 2.4, 1.6),
];
