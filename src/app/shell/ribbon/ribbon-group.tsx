import { useMemo } from 'preact/hooks';
import { run } from '../../ui/commands.ts';
import { GalleryFit } from '../../ui/gallery.tsx';
import { Icon } from '../../ui/icon.tsx';
import { CollapsedGroup } from './collapsed-group.tsx';
import { renderRibbonItem } from './ribbon-item.tsx';
import type { RibbonGroup } from './ribbon-tab.ts';

/** How much room a group takes: all it wants, icons without labels, or one button that opens it. */
export type GroupForm = 'normal' | 'compact' | 'collapsed';

export interface RibbonGroupProps {
  group: RibbonGroup;
  form: GroupForm;
  /** How many columns its galleries go without. */
  cut: number;
}

export function RibbonGroupView({ group, form, cut }: RibbonGroupProps) {
  const { id, label, launcher, launcherTip = `${label} options`, items } = group;
  const compact = form === 'compact';
  const fit = useMemo(() => ({ compact, cut }), [compact, cut]);
  // The same elements again draw nothing. A new fit needs new ones: it would reach the galleries after the measuring.
  const controls = useMemo(() => items.map(renderRibbonItem), [items, fit]);
  if (form === 'collapsed') return <CollapsedGroup group={group} />;
  return (
    <div class={compact ? 'rb-group compact' : 'rb-group'} role="group" aria-label={label} data-group={id}>
      <div class="rb-controls">
        <GalleryFit.Provider value={fit}>{controls}</GalleryFit.Provider>
      </div>
      <div class="rb-caption">
        <span>{label}</span>
        {launcher && (
          <button
            type="button"
            class="rb-launcher"
            aria-label={launcherTip}
            data-tip={launcherTip}
            data-testid={`launch-${id}`}
            onClick={() => run(launcher)}
          >
            <Icon name="move" size={10} />
          </button>
        )}
      </div>
    </div>
  );
}
