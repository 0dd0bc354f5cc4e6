import './custom-dictionary.tsx';
import './language.tsx';
import './spelling.tsx';
import './thesaurus.tsx';
