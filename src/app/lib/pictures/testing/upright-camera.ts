import { bytesOfText } from '../../zip.ts';

/** What a camera that was held upright writes behind the first two bytes of a JPEG photo. */
export const UPRIGHT_CAMERA: readonly number[] = [
  ...[0xff, 0xe1, 0, 34, ...bytesOfText('Exif\0\0MM'), 0, 42, 0, 0, 0, 8],
  // One entry: the photo is to be turned to the right.
  ...[0, 1, 1, 18, 0, 3, 0, 0, 0, 1, 0, 6, 0, 0, 0, 0, 0, 0],
];
