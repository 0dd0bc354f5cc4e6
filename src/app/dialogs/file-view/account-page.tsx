import { bridge } from '../../lib/bridge.ts';
import { enabled, run } from '../../ui/commands.ts';
import { useAppInfo } from '../about/app-info.ts';

export function AccountPage() {
  const { version, store, website } = useAppInfo();
  return (
    <>
      <h1>Account</h1>
      <section class="account-box">
        <svg width="64" height="64" viewBox="0 0 24 24" aria-hidden="true">
          <rect x="1" y="1" width="22" height="22" rx="5" fill="#3c5aa6" />
          <path d="M11 7H16V14.5" fill="none" stroke="#ffffff" stroke-width="1.6" />
          <rect x="4" y="4.5" width="7" height="5" rx="1.2" fill="#ffffff" />
          <rect x="13" y="14.5" width="7" height="5" rx="1.2" fill="#f2b632" />
        </svg>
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
