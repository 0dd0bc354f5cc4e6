/*
 * Holds the table of validation rules as plain data: the set each belongs to, an id, and two
 * wordings. It contains no checking logic. The rules dialog goes through the table for its
 * checkboxes, and `ruleById` leads from an id back to the entry.
 */
import type { RuleSetId } from '../../core/process/rule-sets.ts';

export interface ValidationRule {
  set: RuleSetId;
  /**
   * Has to be unique across all sets, since neither `ruleById` nor the list of disabled rules says
   * which set is meant. That list holds these ids, so a renamed rule no longer matches its old
   * entry there and shows as checked again.
   */
  id: string;
  /** What holds in a sound diagram. */
  name: string;
  /** What the user is told where it doesn't. */
  text: string;
}

/**
 * Both wordings are plain strings, so the compiler won't notice if they are swapped: the name
 * comes first, then the text.
 */
const rule = (set: RuleSetId, id: string, name: string, text: string): ValidationRule => ({ set, id, name, text });

/**
 * Within a set, the order here is the order of the checkboxes in the dialog, which filters the
 * table by `set`. A new entry appears there without further code if its set is among `RULE_SETS`.
 */
export const VALIDATION_RULES: readonly ValidationRule[] = [
  rule('flowchart', 'noStartEnd', 'Flowchart has a Start/End shape', 'Flowchart has no Start/End shape.'),
  rule(
    'flowchart',
    'notConnected',
    'Flowchart shapes are connected',
    'Flowchart shape is not connected to another flowchart shape.',
  ),
  rule('flowchart', 'noText', 'Flowchart shapes have text', 'Flowchart shape has no text label.'),
  rule(
    'flowchart',
    'decisionBranches',
    'Decisions have more than one way out',
    'Decision shape should have more than one outgoing connector.',
  ),
  rule(
    'flowchart',
    'decisionLabels',
    'Connectors out of a decision are labeled',
    'Outgoing connectors from a Decision shape should be labeled.',
  ),
  rule(
    'flowchart',
    'startEndBoth',
    "Start/End shapes don't have connectors both in and out",
    'Start/End shape has both incoming and outgoing connectors.',
  ),
  rule('flowchart', 'noIncoming', 'Shapes after the start have a way in', 'Shape has no incoming connector.'),
  rule('cff', 'notInLane', 'Shapes are inside a swimlane', 'Shape is not in a swimlane.'),
  rule('bpmn', 'noStart', 'The process has a Start Event', 'The process has no Start Event.'),
  rule(
    'bpmn',
    'startIncoming',
    'Start Events have no incoming Sequence Flow',
    'A Start Event must not have an incoming Sequence Flow.',
  ),
  rule(
    'bpmn',
    'startOutgoing',
    'Start Events have an outgoing Sequence Flow',
    'A Start Event should have an outgoing Sequence Flow.',
  ),
  rule(
    'bpmn',
    'endOutgoing',
    'End Events have no outgoing Sequence Flow',
    'An End Event must not have an outgoing Sequence Flow.',
  ),
  rule(
    'bpmn',
    'endIncoming',
    'End Events have an incoming Sequence Flow',
    'An End Event should have an incoming Sequence Flow.',
  ),
  rule('bpmn', 'activityDisconnected', 'Activities are connected', 'Activity is not connected to any Sequence Flow.'),
  rule(
    'bpmn',
    'gatewayBranches',
    'Gateways split or merge more than one flow',
    'A Gateway should split or merge more than one Sequence Flow.',
  ),
  rule(
    'bpmn',
    'gatewayConditions',
    'Flows out of exclusive and inclusive gateways have conditions',
    'Outgoing Sequence Flows from an Exclusive/Inclusive Gateway should have conditions.',
  ),
  rule(
    'bpmn',
    'flowBetweenPools',
    'Sequence Flows stay in their pool',
    'A Sequence Flow must not lead from one pool to another. Use a Message Flow.',
  ),
  rule('general', 'connectorUnglued', 'Connectors are glued at both ends', 'Connector is not glued at both ends.'),
  rule(
    'general',
    'duplicate',
    'No shapes stacked exactly on top of each other',
    'Two shapes are stacked exactly on top of each other.',
  ),
  rule('general', 'doubledTag', 'No two components have the same tag', 'Another component has the same tag.'),
];

/**
 * Compares whole ids, so `noStart` finds the BPMN rule and not `noStartEnd`, which stands earlier.
 * An id that isn't in the table gives undefined, which callers have to handle.
 */
export const ruleById = (id: string): ValidationRule | undefined => VALIDATION_RULES.find(rule => rule.id === id);
