/*
 * Shows what the application is, with its version and website from `useAppInfo`, and two buttons
 * whose commands run through the shared command list. A command that isn't enabled leaves its
 * button visible but disabled.
 */
import { bridge } from '../../lib/bridge.ts';
import { enabled, run } from '../../ui/commands.ts';
import { ProductMark } from '../../ui/product-mark.tsx';
import { useAppInfo } from '../about/app-info.ts';

/**
 * The website is left out while it is empty, and its button does nothing where there is no bridge.
 */
export function AccountPage() {
  // `store` is a value of the application's info here, not the drawing's store that other pages
  // import; it decides whether the Store note follows the version.
  const { version, store, website } = useAppInfo();
  return (
    <>
      <h1>Account</h1>
      <section class="account-box">
        <ProductMark size={64} />
        <div>
          <h2>Orvandel</h2>
          <p>
            Part of the Quendrix suite. Version {version}
            {store && ' (Microsoft Store)'}
          </p>
          {website && (
            <button type="button" class="text-link" onClick={() => bridge?.openExternal(website)}>
              {website}
            </button>
          )}
          <p class="muted">
            This application is free to use. Its shapes use the preset geometry of ECMA-376, Office Open XML (© Ecma
            International). The icons are from Lucide, under the ISC license. The editor is built with Preact and runs
            in the web browser of this computer. The notices of all components are under About Orvandel.
          </p>
          {[
            ['about', 'About Orvandel'],
            ['contactUs', 'Contact Us'],
          ].map(([command, label]) => (
            <button
              type="button"
              key={command}
              class="button"
              disabled={!enabled(command!)}
              onClick={() => run(command!)}
            >
              {label}
            </button>
          ))}
        </div>
      </section>
    </>
  );
}
