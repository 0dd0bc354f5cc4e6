// The File view over an empty window, with some recent files; `scripts/file-view-sheets.mjs` takes its pictures.
import { render } from 'preact';
import '../../src/app/ui/theme.css';
import '../../src/app/ui/base.css';
import { store } from '../../src/app/core/store/store.ts';
import { loadFonts } from '../../src/app/core/text/fonts.ts';
import '../../src/app/dialogs/about/index.ts';
import { FileView } from '../../src/app/dialogs/file-view/file-view.tsx';
import { setBridge } from '../../src/app/lib/bridge.ts';
import '../../src/app/library/stencils/index.ts';
import { templateById } from '../../src/app/library/templates/catalogue.ts';
import { makeFromTemplate } from '../../src/app/library/templates/new-drawing.ts';
import { TitleBar } from '../../src/app/shell/title-bar/title-bar.tsx';
import { def } from '../../src/app/ui/commands.ts';
import { DialogHost } from '../../src/app/ui/dialog-host.tsx';
import { MenuHost } from '../../src/app/ui/menu.tsx';

const query = new URLSearchParams(location.search);
document.documentElement.dataset.theme = query.get('theme') ?? 'colorful';

const COMMANDS = 'save saveAs saveAsTemplate open closeDrawing protectDocument checkAccessibility about contactUs';
// These commands do nothing when run; defining them gives the File view something to find under
// each id.
for (const id of `${COMMANDS} removePersonalInfo reduceFileSize emailPdf emailDrawing pageSetup`.split(' ')) {
  def(id, { run: () => undefined });
}

// Answers with fixed values what the view asks of the host, so the page needs no running program
// and looks alike each time. It is set before anything is rendered. Only part of the info is
// given, hence the cast.
setBridge({
  info: async () => ({ version: '1.0.0', website: 'https://example.org', templates: '/home/ann/Templates' }) as never,
  printers: async () => [{ name: 'office', displayName: 'Office printer, second floor', isDefault: true }],
  list: async () => ['/home/ann/Templates/Process.vstx', '/home/ann/Templates/Site.orvandel'],
  recoverList: async () => [{ id: 'd', name: 'Warehouse.orvandel', time: 1.75e12, path: '/tmp/d' }],
  setRecent: async () => true,
});

const FILES = ['Order process.orvandel', 'Head office.vsdx', 'Network 2025.orvandel', 'Release plan.orvandel'];
// The files run from newest to oldest, each 3e8 ms, about three and a half days, before the
// previous one. Only the second is pinned.
store.recent = FILES.map((name, i) => ({
  path: `/home/ann/Documents/Drawings/${name}`,
  name,
  time: 1.75e12 - i * 3e8,
  pinned: i === 1,
}));
// `?drawing=` names the template of the open drawing and `?page=` the page of the File view. Both
// go into the store before the first render, so the view starts out with them.
store.setDoc(makeFromTemplate(templateById(query.get('drawing') ?? 'flowchart'), 'us', true));
store.backstage = query.get('page') ?? 'home';

await loadFonts();
render(
  <>
    <TitleBar />
    <FileView />
    <DialogHost />
    <MenuHost />
  </>,
  document.getElementById('root')!,
);
document.title = 'Ready';
