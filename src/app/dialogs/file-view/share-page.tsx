import { ActionTile } from './action-tile.tsx';

export function SharePage() {
  return (
    <>
      <h1>Share</h1>
      <div class="action-tiles">
        <ActionTile
          icon="mail"
          title="Email as PDF"
          text="Save a PDF and start an email in your mail app; attach the PDF from the folder that opens."
          command="emailPdf"
        />
        <ActionTile
          icon="mail"
          title="Email the Drawing"
          text="Save the drawing and start an email; attach it from the folder that opens."
          command="emailDrawing"
        />
      </div>
    </>
  );
}
