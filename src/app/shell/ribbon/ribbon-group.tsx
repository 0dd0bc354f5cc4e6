import { useMemo } from 'preact/hooks';
import { GalleryFit } from '../../ui/gallery.tsx';
import { CollapsedGroup } from './collapsed-group.tsx';
import { GroupCaption } from './group-caption.tsx';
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
  const { id, label, items } = group;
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
      <GroupCaption group={group} />
    </div>
  );
}
