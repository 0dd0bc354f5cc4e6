/*
 * Exercises the stencil lists and the shared store together. The import without names is there for
 * its effect: it makes the built-in stencils known. Before each test the user's stencils are
 * replaced by a single one, whose only master is a copy of a built-in star with its own id.
 */
import { beforeEach, expect, test } from 'vitest';
import { builtinMaster } from '../core/catalogue/catalogue.ts';
import { store } from '../core/store/store.ts';
import { openStencil, stencilMasters, stencilName } from './open-stencils.ts';
import './stencils/index.ts';
import { setUserStencils } from './user-stencils/user-stencil.ts';

const ids = (stencil: string) => stencilMasters(stencil).map(master => master.id);

beforeEach(() => {
  const star = { ...builtinMaster('basic.star5')!, id: 'um1' };
  setUserStencils([{ id: 'user:st1', name: 'Mine', path: '/mine.ovstencil', masters: [star] }]);
});

test('stencils are listed by id, whether built-in or the user’s own', () => {
  expect([ids('user:st1'), ids('user:gone'), ids('nothing'), ids('cff').length]).toEqual([['um1'], [], [], 4]);
  // An unknown id with the "user:" prefix gets a general name, while other unknown ids are shown
  // as they are.
  expect(['quick', 'document', 'user:st1', 'user:gone', 'basic', 'nothing'].map(stencilName)).toEqual([
    'Quick Shapes',
    'Document Stencil',
    'Mine',
    'My Shapes',
    'Basic Shapes',
    'nothing',
  ]);
});

test('quick shapes are the first of every open stencil, without connectors', () => {
  store.set('stencils', ['connectors', 'basic', 'user:st1']);
  // Six come from "basic"; the user's stencil has only one to give.
  expect(ids('quick')).toEqual([...ids('basic').slice(0, 6), 'um1']);
});

test('an opened stencil is shown in the Shapes window, and opened only once', () => {
  store.set('stencils', ['basic']);
  // The pane starts minimized, so that opening a stencil has to restore it.
  store.setPane('shapesMin', true);
  openStencil('bpmn');
  openStencil('bpmn');
  expect([store.stencils, store.activeStencil]).toEqual([['basic', 'bpmn'], 'bpmn']);
  expect(store.panes).toMatchObject({ shapes: true, shapesMin: false });
});
