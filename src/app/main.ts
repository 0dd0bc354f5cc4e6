document.body.textContent = 'Orvandel';
