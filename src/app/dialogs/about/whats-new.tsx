/*
 * Shows RELEASES in the order of the list, one section for each release, in a dialog registered as
 * 'whatsNew'. Version and topic serve as list keys, so a version must be unique, and a topic
 * unique within its release.
 */
import { Dialog } from '../../ui/dialog.tsx';
import { registerDialog } from '../../ui/dialog-registry.ts';
import { flagValue } from '../../ui/menu-state.ts';
import './about.css';
import { RELEASES } from './releases.ts';

function WhatsNew() {
  return (
    <Dialog title="What's New in Orvandel" width={520} noOk cancelLabel="Close">
      <div class="whats-new">
        {RELEASES.map(({ version, items }) => (
          <section key={version}>
            <h3>Orvandel {version}</h3>
            <ul>
              {items.map(({ topic, text }) => (
                <li key={topic}>
                  <b>{topic}</b> {flagValue(text)}
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </Dialog>
  );
}

registerDialog('whatsNew', WhatsNew, { keepsTyping: true });
