/** What a reader stumbles over in a way, by how many inches he would rather follow it further. */
export const PRICES = {
  bend: 0.35,
  /** It runs through a shape. */
  throughShape: 50,
  /** It can only run through the name or the data of a shape: better than through a shape. */
  throughText: 8,
  /** It runs along the edge of a shape, so close that it looks like a part of it. */
  alongEdge: 3,
  /** It seems to join two shapes that nobody joined. */
  falseJoin: 4,
  /** It turns right before a shape, as if it ended there. */
  aimed: 0.6,
  /** It makes a step to the side that looks like a slip. */
  slip: 1,
  /** It would be taken for another line, or hides a text. */
  mistaken: 5,
  /** It leaves a shape where another line arrives, or arrives where one leaves. */
  goingOn: 2,
  /** The same for a pipe: what flows into a valve would flow out at the same end. */
  flowingBack: 10,
  crossing: 2.5,
  /** The same again for a line that nobody touched, when it crossed one less before. */
  crossingMore: 3,
  /** It enters one branch of a tree from between the branches. */
  between: 0.3,
  /** It runs so close beside another line that the two are hard to tell apart. */
  beside: 0.15,
  /** While something is dragged, a line takes other sides of its shapes than a moment ago. */
  otherSides: 0.3,
  /** A line runs elsewhere than before. */
  elsewhere: 0.7,
  /** The same for one that nobody touched, once all others have found their ways. */
  untouched: 1.6,
  /** An end leaves its place at the side of a shape. */
  offPlace: 0.2,
};
