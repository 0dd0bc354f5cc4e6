/*
 * Asks how deep into the outline of a project an import should go, then hands the project text,
 * its name and the chosen level to the timelineImport command.
 */
import { useState } from 'preact/hooks';
import { clamp } from '../../../core/geometry/rect.ts';
import { run } from '../../../ui/commands.ts';
import { Dialog } from '../../../ui/dialog.tsx';
import { registerDialog } from '../../../ui/dialog-registry.ts';
import { FormRow, type Option, Select } from '../../../ui/form-controls.tsx';

/**
 * Both the value that stands for all levels and the highest depth offered.
 */
const ALL = 9;

interface Props {
  /** The text of the project. */
  xml: string;
  name: string;
  /** How many levels its outline has. */
  depth: number;
}

function ProjectLevels({ xml, name, depth: given }: Props) {
  const [levels, setLevels] = useState(ALL);
  // A depth that rounds to 0 or is not a number counts as 2, so at least one choice stands beside
  // "All levels".
  const depth = clamp(Math.round(given) || 2, 2, ALL);
  // The deepest level needs no entry of its own: a depth of 4 gives 1, 2 and 3, and "All levels"
  // covers the fourth.
  const options = Array.from({ length: depth - 1 }, (_, i): Option<number> => {
    const n = i + 1;
    return [n, n === 1 ? 'Top-level tasks only' : `Down to level ${n}`];
  });
  return (
    <Dialog
      title="Import Timeline Data"
      width={380}
      onOk={() => void run('timelineImport', { xml, name, levels })}
      testid="timeline-levels"
    >
      <p>The project has tasks in {depth} outline levels. Which tasks should the timeline show?</p>
      <FormRow label="Tasks">
        <Select value={levels} options={[[ALL, 'All levels'], ...options]} onChange={setLevels} testid="levels" />
      </FormRow>
    </Dialog>
  );
}

registerDialog('timelineLevels', ProjectLevels);
