import { render } from 'preact';
import { expect, test } from 'vitest';
import { store } from '../core/store/store.ts';
import '../ui/base.css';
import { drawn } from '../core/testing/drawn.ts';
import { Toast } from './toast.tsx';

test.each([
  ['beside a tall dialog', '40%'],
  ['above the buttons of one that is wide too', '10px'],
])('a message shows %s', async (_, side) => {
  // Sides of 40% leave room beside the dialog; sides of 10px leave only the 80 pixels above it.
  const place = `position: fixed; top: 80px; bottom: 0; left: ${side}; right: ${side}`;
  render([<div key="dialog" class="dialog" style={place} />, <Toast key="toast" />], document.body);
  store.showToast('Saved.');
  await drawn();
  const [dialog, message] = ['.dialog', '.toast'].map(name => document.querySelector(name)!.getBoundingClientRect());
  // One clear side is enough for the two not to overlap.
  expect(message!.bottom <= dialog!.top || message!.left >= dialog!.right || message!.right <= dialog!.left).toBe(true);
});
