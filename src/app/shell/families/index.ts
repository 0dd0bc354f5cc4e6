// The commands of the ribbon's tabs, family by family. Importing this module registers them.
import './file.ts';
import './page-size.ts';
import './pages.ts';
import './scenery.ts';
import './window.ts';
