// The commands of the ribbon's tabs, family by family. Importing this module registers them.
import './comments.ts';
import './connectors.ts';
import './file.ts';
import './insert-around.ts';
import './insert-text.ts';
import './insert.ts';
import './layout.ts';
import './links.ts';
import './page-size.ts';
import './pages.ts';
import './scenery.ts';
import './themed-shapes.ts';
import './themes.ts';
import './window.ts';
