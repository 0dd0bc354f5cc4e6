/*
 * Shows the version, what the host tells of itself, and the third-party notices, in a dialog
 * registered as 'about'. The version is there at the first render, while the shell, store and
 * website parts appear once useAppInfo has the answer of the host. The notices are not loaded with
 * the dialog but when the button is pressed.
 */
import { useState } from 'preact/hooks';
import { bridge } from '../../lib/bridge.ts';
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { ProductMark } from '../../ui/product-mark.tsx';
import { useAppInfo } from './app-info.ts';
import './about.css';
import { thirdPartyNotices } from './notices.ts';

function About() {
  const { version, store, shellVersion, engineVersion, website } = useAppInfo();
  const [shown, setShown] = useState(false);
  const [notices, setNotices] = useState('');
  const toggle = () => {
    setShown(!shown);
    // An empty string means that no text has arrived yet. Once it has, it stays in the state, so
    // hiding and showing again reads nothing. Until then the opened box is empty.
    if (!notices) thirdPartyNotices().then(setNotices);
  };
  return (
    <Dialog title="About Orvandel" width={560} noOk cancelLabel="Close">
      <div class="about">
        <ProductMark size={48} />
        <h3>Orvandel</h3>
        <p>
          Version {version}
          {store && ' (Microsoft Store)'} · Part of the Quendrix suite
        </p>
        <p class="muted">{shellVersion && `Node.js ${shellVersion} · ${engineVersion?.replace('/', ' ')}`}</p>
        {website && (
          <button type="button" class="link" onClick={() => bridge?.openExternal(website)}>
            {website}
          </button>
        )}
        <p class="muted">
          Orvandel is not affiliated with Microsoft. Visio is a trademark of Microsoft Corporation. Shape geometry
          follows ECMA-376 (Office Open XML).
        </p>
        <button type="button" class="button" aria-expanded={shown} onClick={toggle}>
          {shown ? 'Hide' : 'Show'} third-party notices
        </button>
        {shown && (
          <pre class="notices" tabIndex={0}>
            {notices}
          </pre>
        )}
      </div>
    </Dialog>
  );
}

registerDialog('about', About, { keepsTyping: true });
