import './behavior.tsx';
import './protect-document.tsx';
import './protection.tsx';
