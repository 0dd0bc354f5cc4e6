import './document-properties.tsx';
import './header-footer.tsx';
import './pdf-options.tsx';
import './picture-options.tsx';
import './web-options.tsx';
