/*
 * Shows the user's own templates as tiles that open as copies, so the template file itself isn't
 * the drawing being edited. The folder is found first and its files are then read from it; until
 * both are known a waiting text shows.
 */
import { useEffect, useState } from 'preact/hooks';
import { openPath } from '../../files/commands/open.ts';
import { base, stemOf } from '../../lib/file-name.ts';
import { personalTemplates, personalTemplatesFolder } from '../../library/templates/personal.ts';
import { Icon } from '../../ui/icon.tsx';

export function PersonalTemplates() {
  // Null means still looking, an empty `files` that there are none. Folder and files are set
  // together, so the hint about an empty folder can name where it looked.
  const [found, setFound] = useState<{ folder: string; files: string[] } | null>(null);
  useEffect(() => {
    // Cleared on leaving, so a late answer sets no state.
    let shown = true;
    personalTemplatesFolder().then(async folder => {
      const files = await personalTemplates(folder);
      if (shown) setFound({ folder, files });
    });
    return () => {
      shown = false;
    };
  }, []);
  if (!found) return <p class="muted">Looking for templates...</p>;
  const { folder, files } = found;
  if (files.length === 0) {
    return (
      <p class="muted no-templates">
        No personal templates yet. Use File &gt; Save As &gt; Template to save a drawing as a template; it goes to{' '}
        {folder || 'your templates folder'}. You can choose the folder in Options &gt; Save.
      </p>
    );
  }
  return (
    <div class="template-gallery">
      {files.map(path => (
        <button
          type="button"
          key={path}
          class="template-tile"
          title={path}
          onClick={() => openPath(path, { asCopy: true })}
        >
          <span class="tile-picture">
            <Icon name="file" size={40} />
          </span>
          <span class="tile-name">{stemOf(base(path))}</span>
        </button>
      ))}
    </div>
  );
}
