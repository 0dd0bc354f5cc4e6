/*
 * Turns four tables of icon names and captions into four stencils of business icons: departments,
 * workflow steps, workflow objects and service management. One factory takes a prefix, search
 * words and a table, and returns a function that makes the masters when it is called. The prefix
 * tells the stencils apart, so the same icon may serve in several tables under different names.
 */
import type { Master } from '../../../core/types/index.ts';
import { iconMasters } from '../icon-master.ts';
import { iconStyle } from '../master-parts.ts';

/** The names of the masters by the names of their icons. */
const DEPARTMENTS = {
  Calculator: 'Accounting',
  Banknote: 'Finance',
  Users: 'Human Resources',
  Megaphone: 'Marketing',
  Handshake: 'Sales',
  ShoppingCart: 'Purchasing',
  Factory: 'Manufacturing',
  Wrench: 'Engineering',
  FlaskConical: 'Research and Development',
  Monitor: 'Information Technology',
  Scale: 'Legal',
  Headset: 'Customer Service',
  Truck: 'Shipping',
  Package: 'Receiving',
  Warehouse: 'Warehouse',
  ShieldCheck: 'Quality Assurance',
  Printer: 'Publications',
  Building2: 'Management',
  Landmark: 'Treasury',
  GraduationCap: 'Training',
};

/**
 * An icon is a key here, so it can stand for only one step. Printer means Print in this table and
 * Publications among the departments, which does no harm because the tables are never merged.
 */
const STEPS = {
  Play: 'Start',
  Flag: 'Finish',
  Check: 'Approve',
  X: 'Reject',
  Eye: 'Review',
  Pencil: 'Edit',
  FilePlus: 'Create',
  Send: 'Send',
  Inbox: 'Receive',
  Search: 'Search',
  Archive: 'Archive',
  Copy: 'Copy',
  Printer: 'Print',
  Phone: 'Call',
  Mail: 'Email',
  Users: 'Meeting',
  Calendar: 'Schedule',
  Clock: 'Wait',
  GitBranch: 'Decide',
  Merge: 'Combine',
  Calculator: 'Calculate',
  PenLine: 'Sign',
  Truck: 'Deliver',
  CreditCard: 'Pay',
};

/**
 * Each key must be a name that the icon catalogue knows, while the value is free text: it becomes
 * both the master's name and its caption.
 */
const OBJECTS = {
  File: 'Document',
  Files: 'Documents',
  Folder: 'Folder',
  FileText: 'Report',
  Receipt: 'Invoice',
  ClipboardList: 'List',
  Contact: 'Contact',
  Database: 'Database',
  Package: 'Package',
  Box: 'Box',
  Mail: 'Letter',
  Banknote: 'Money',
  CreditCard: 'Card',
  Key: 'Key',
  Book: 'Book',
  Image: 'Picture',
  Phone: 'Telephone',
  Monitor: 'Computer',
};

/**
 * The order of the entries is the order of the masters, because `Object.entries` keeps string keys
 * as they were written.
 */
const ITIL = {
  User: 'User',
  Headset: 'Service Desk',
  TriangleAlert: 'Incident Management',
  Bug: 'Problem Management',
  RefreshCcw: 'Change Management',
  Database: 'CMDB',
  Rocket: 'Release Management',
  Settings: 'Configuration Management',
  Gauge: 'Capacity Management',
  Activity: 'Availability Management',
  LifeBuoy: 'Service Continuity Management',
  Shield: 'Information Security Management',
  Banknote: 'Financial Management',
  Handshake: 'Service Level Management',
  Truck: 'Supplier Management',
  BookOpen: 'Service Catalog',
  Lightbulb: 'Knowledge Management',
  Bell: 'Event Management',
  ClipboardList: 'Request Fulfillment',
  Key: 'Access Management',
  ChartColumn: 'Service Reporting',
  TrendingUp: 'Continual Improvement',
  Target: 'Strategy Management',
  Layers: 'Service Portfolio',
  Users: 'Demand Management',
  FlaskConical: 'Validation and Testing',
  Wrench: 'Technical Management',
  AppWindow: 'Application Management',
  Server: 'Infrastructure Management',
};

/** Icons that carry their name below. */
const labelled = (prefix: string, words: string, names: Record<string, string>) => (): Master[] => {
  // The prefix and words are bound once, then each row adds its icon and name. Text, text box and
  // style follow the spread so that they win over what the icon master brings. The text box runs
  // from -0.6 to 1.6, which is 2.2 times the icon's width, and starts at 1.02, just under its
  // lower edge, so long names have room.
  const master = iconMasters(prefix, words);
  return Object.entries(names).map(([icon, name]) => ({
    ...master(icon, name),
    text: name,
    textRect: [-0.6, 1.02, 1.6, 1.45],
    style: iconStyle('@var', 9),
  }));
};

/**
 * Loading the module only stores this function; the icons are looked up when the stencil is asked
 * for.
 */
export const departments = labelled('wfDept', 'workflow department team business', DEPARTMENTS);
export const workFlowSteps = labelled('wfStep', 'workflow step task action business', STEPS);
export const workFlowObjects = labelled('wfObj', 'workflow object item business', OBJECTS);
export const itilShapes = labelled('itil', 'itil it service management process', ITIL);
