console.log('Orvandel');
