import { loadFonts } from '../../core/text/fonts.ts';

/** Milliseconds that jobs may take between two frames; a longer job runs alone. */
const BUDGET = 8;

const jobs: (() => void)[] = [];

/** Runs a job after the next frame has been shown, when texts can be measured; gives a function that takes it back. */
export function afterFrame(job: () => void): () => void {
  jobs.push(job);
  if (jobs.length === 1) waitForFrame();
  return () => {
    const at = jobs.indexOf(job);
    if (at >= 0) jobs.splice(at, 1);
  };
}

const waitForFrame = () => requestAnimationFrame(() => setTimeout(() => loadFonts().then(runJobs)));

function runJobs(): void {
  const end = performance.now() + BUDGET;
  while (jobs.length > 0 && performance.now() < end) jobs.shift()!();
  if (jobs.length > 0) waitForFrame();
}
