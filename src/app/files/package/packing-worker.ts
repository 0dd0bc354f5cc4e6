/*
 * Runs `saveOrvandel` in a worker for `packAside`, which falls back to calling it directly.
 */
import { answerQuestions } from '../../lib/worker-questions.ts';
import { saveOrvandel } from './native-package.ts';
import type { ToPack } from './pack-aside.ts';

answerQuestions(
  ({ doc, thumbnail }: ToPack) => saveOrvandel(doc, thumbnail),
  bytes => [bytes.buffer],
);
